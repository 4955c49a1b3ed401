// A damaged file can have lost the last records of a table, while others still name them. Nothing
// new may take their numbers.
#include "lists/items/el_citem.h"
#include "lists/small/el_cntyp.h"
#include "platform/bankwire/banks.h"
#include "platform/gatekeep/permission_manager.h"
#include "platform/hostframe/users.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/reportmill/report_definitions.h"
#include "platform/rollbook/verify.h"
#include "tests/accounts/accounts.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

class LastRecordTest : public AccountTest {
  protected:
    // In SQL, MAX gives one row even for an empty table, so -1 stands for a query that gave no row
    // at all.
    static std::int64_t GetLast(const std::string& table, const char* column = "recnum") {
        DBMgr::Statement last =
            Db().Prepare("SELECT MAX(" + std::string(column) + ") FROM " + table);
        return last.Next() ? last.GetInt(0) : -1;
    }
    // Deletes by SQL, past the lists, so that the program has no part in the loss.
    static void LoseLast(const std::string& table, const char* column = "recnum") {
        EXPECT_OK(Db().Execute("DELETE FROM " + table + " WHERE " + column + " = " +
                               std::to_string(GetLast(table, column))));
    }
    // Records are added before the lost ones come back.
    void TryRepair(bool isOfOlderVersion);
};

TEST_F(LastRecordTest, LeaveTheirNumbersInEveryList) {
    for (const ListRow& row : EveryList()) AddTo(row.type);
    for (const char* version : {"this", "an older"}) {
        SCOPED_TRACE(std::string("The file is of ") + version + " version");
        // The first letter tells the rounds apart. Without its record_numbers the file stands for
        // an older one, and it is reopened before the loss, while the last records are still there
        // to be counted.
        if (*version == 'a') {
            EXPECT_OK(Db().Execute("DROP TABLE record_numbers"));
            Reopen();
        }
        std::map<EdListTypeType, std::int64_t> lost;
        for (const ListRow& row : EveryList()) {
            const char* table = EdListTypeToList(row.type)->m_description.table;
            lost[row.type] = GetLast(table);
            LoseLast(table);
        }
        Reopen();
        for (const ListRow& row : EveryList()) {
            // The number foreseen is asked for before adding, so both are checked: that it lies
            // above the lost one, and that the next element really gets it.
            const int foreseen = GetNextAvailableEdListRecNum(EdListTypeToList(row.type));
            EXPECT_GT(foreseen, lost[row.type]) << row.type;
            EXPECT_EQ(AddTo(row.type), foreseen) << row.type;
        }
    }
}

TEST_F(LastRecordTest, LeaveTheirNumbersInAFileWhoseRecordsWereUpgraded) {
    NTypeType type;
    StoreText(type.name, "Retail");
    SetVersion(10);
    // Record 7 gets into the table by the upgrade and not by a save. Its number must be noted all
    // the same, so that after its loss the next is 8.
    StoreOld(EL_CUSTOMER_TYPE, 7, CCustType::GetOldLayout(10), type);
    Reopen();
    ASSERT_EQ(GetLast("customer_types"), 7);
    LoseLast("customer_types");
    EXPECT_EQ(AddTo(EL_CUSTOMER_TYPE), 8);
}

void LastRecordTest::TryRepair(bool isOfOlderVersion) {
    // The till is added last, so it is the account that LoseLast takes. The bank stays.
    const int bank = AddAccount(ACCNT_BANK, "Bank"), till = AddAccount(ACCNT_BANK, "Till");
    const int terms = AddTo(EL_TERM), van = AddTo(EL_SHIP);
    Post(bank, till, 40);
    AddTo(EL_NAME);
    // Each of the three lost records is named from elsewhere: the till by a posting, the terms by
    // the names, the shipping method by a preference.
    EXPECT_OK(Db().Execute("UPDATE names SET terms_id = " + std::to_string(terms)));
    Prefer([&](PrefsTag& all) { all.SetText("DefaultShipMeth", std::to_string(van)); });
    const std::pair<EdListTypeType, int> all[] = {
        {EL_ACCNT, till}, {EL_TERM, terms}, {EL_SHIP, van}};
    for (const auto& [type, lost] : all) LoseLast(EdListTypeToList(type)->m_description.table);
    if (isOfOlderVersion) {
        // The first number that it keeps is then that of a new user.
        EXPECT_OK(Db().Execute("DROP TABLE record_numbers; DELETE FROM users"));
    }
    Reopen();
    std::vector<std::unique_ptr<Element>> added;
    // These are added while the lost ones are missing. Had one got a lost number, the repair would
    // find that number taken and bring nothing back.
    for (const auto& [type, lost] : all) {
        added.push_back(EdListInstantiateClass(EdListTypeToList(type), AddTo(type), featurePlain));
    }
    const std::string names[] = {added[0]->GetName(), added[1]->GetName(), added[2]->GetName()};
    for (const auto& [type, lost] : all) {
        EXPECT_EQ(EdListVerify(EdListTypeToList(type), true), 0);
        EXPECT_TRUE(EdListHasElement(EdListTypeToList(type), lost)) << type;
    }
    // The records that come back must not change the name of one added meanwhile.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(added[i]->GetName(), names[i]);
    EXPECT_EQ(Balance(till), 40);
    // The 40 belong to the till. A balance here would mean that the new account had taken over its
    // lines.
    EXPECT_EQ(Balance(added[0]->GetRecNum()), 0);
    EXPECT_GT(Count("names WHERE terms_id = " + std::to_string(terms)), 0);
    EXPECT_EQ(PrefGetPrefHandle()->GetDefaultShipMeth().GetRecNum(), van);
}

TEST_F(LastRecordTest, ComeBackBesideWhatWasAddedMeanwhile) { TryRepair(false); }
TEST_F(LastRecordTest, ComeBackInAFileThatHadLostThemUnderAnOlderVersion) { TryRepair(true); }

TEST_F(LastRecordTest, LeaveTheirNumbersToNoAccountThatAnUpgradeAdds) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), till = AddAccount(ACCNT_BANK, "Till");
    Post(bank, till, 40);
    AddTo(EL_ITEM);
    EXPECT_OK(Db().Execute("UPDATE items SET type = " + std::to_string(ITEM_PAYMENT)));
    LoseLast("accounts");
    // Now neither the accounts nor the noted numbers tell of the till. What was posted to it still
    // does.
    EXPECT_OK(Db().Execute("DROP TABLE record_numbers"));
    SetVersion(18);
    Reopen();
    // The upgrade adds this account itself, and its number must lie above that of the lost till.
    EXPECT_GT(Special(SPECIAL_UNDEPOSITED), till);
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 0);
    EXPECT_EQ(Balance(till), 40);
}

// Whoever added a record before that would get a lost number.
TEST_F(LastRecordTest, HaveTheirNumbersNotedBeforeTheFileIsOpen) {
    const int van = AddTo(EL_SHIP);
    // Nothing can be noted there.
    EXPECT_OK(Db().Execute(
        "DROP TABLE record_numbers; CREATE TABLE record_numbers (table_name TEXT PRIMARY KEY,"
        " highest BIGINT CHECK (highest < 0))"));
    CloseCompany();
    // The constraint refuses any number from 0 up, so the noting fails, and opening has to fail
    // with it instead of going on without.
    EXPECT_NE(OpenCompany(path, "Ann").GetMessage().find("highest < 0"), std::string::npos);
    // Done over another connection, since the company couldn't be opened.
    EXPECT_OK(OtherUser(path).database->Execute("DROP TABLE record_numbers"));
    Reopen();
    LoseLast("ship_methods");
    // The reopening noted the number of van before it was lost, so the next is one higher.
    EXPECT_EQ(AddTo(EL_SHIP), van + 1);
}

TEST_F(LastRecordTest, KeepTheLinesOfALostTransactionToThemselves) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), till = AddAccount(ACCNT_BANK, "Till"),
              box = AddAccount(ACCNT_BANK, "Box");
    for (const bool isOfOlderVersion : {false, true}) {
        SCOPED_TRACE(isOfOlderVersion);
        Post(bank, till, 40);
        const std::string lines = "transaction_lines WHERE transaction_id = " +
                                  std::to_string(GetLast("transactions", "id"));
        // Counted by the lost transaction's number. Were the next posting to get that number, its
        // lines would be counted here too.
        const std::int64_t count = Count(lines);
        LoseLast("transactions", "id");
        if (isOfOlderVersion) {
            EXPECT_OK(Db().Execute("DROP TABLE record_numbers"));
            Reopen();
        }
        Post(bank, box, 5);
        EXPECT_EQ(Count(lines), count);
    }
    // Two rounds of 40 and two of 5. The lines of the lost transactions still count towards the
    // balance.
    EXPECT_EQ(Balance(till), 80);
    EXPECT_EQ(Balance(box), 10);
}

TEST_F(LastRecordTest, AreCountedAnewWhenTheirNumberMakesNoSense) {
    AddTo(EL_SHIP);
    // Written into the statement as SQL, so they are a null, a text, a blob and numbers that are
    // too low or far above the last record.
    for (const char* highest : {"NULL", "'many'", "x'00'", "-7", "0", "999998", "999999", "2000000",
                                "9223372036854775807"}) {
        SCOPED_TRACE(highest);
        const std::int64_t last = GetLast("ship_methods");
        EXPECT_OK(Db().Execute(std::string("UPDATE record_numbers SET highest = ") + highest));
        Reopen();
        // The number is counted from the records. If the last was 4, this adds 5, and once 5 is
        // lost the next is 6, so the new count is noted as well.
        EXPECT_EQ(AddTo(EL_SHIP), last + 1);
        LoseLast("ship_methods");
        EXPECT_EQ(AddTo(EL_SHIP), last + 2);
    }
}

TEST_F(LastRecordTest, LeaveNoNumberToAFullList) {
    const int van = AddTo(EL_SHIP);
    EXPECT_OK(Db().Execute(
        "INSERT INTO ship_methods (recnum, change) VALUES (999998, 1), (999999, 1);"
        "UPDATE record_numbers SET highest = 999999 WHERE table_name = 'ship_methods'"));
    // In the first round the highest number is in the table. In the second it is only noted, and
    // the list must still count as full.
    for (const int last : {999'999, 999'998}) {
        ASSERT_EQ(GetLast("ship_methods"), last);
        const auto another = MakeFor(EL_SHIP);
        EXPECT_EQ(TextOf(another->Save(), *another), "This list is full.");
        LoseLast("ship_methods");
    }
    // With both high records gone, the noted 999999 no longer blocks the list, and counting goes
    // on from van.
    EXPECT_EQ(AddTo(EL_SHIP), van + 1);
}

TEST_F(LastRecordTest, KeepADenialToThemselves) {
    auto& rights = Gatekeep::GetThePermissionManager();
    // The denial is kept by the account's number, so an account that got the number again would be
    // denied too.
    ASSERT_EQ(rights.SetUserMay(GetCurrentUserID(), AddAccount(ACCNT_BANK, "Bank"), false), 0);
    LoseLast("accounts");
    Reopen();
    EXPECT_TRUE(rights.MayCurrentUser(AddAccount(ACCNT_BANK, "Till")));
}

TEST_F(LastRecordTest, LeaveTheirNumbersOutsideTheListsToo) {
    const struct {
        const char* table;
        std::function<void()> add;
    } all[] = {
        {"users", [] { EXPECT_OK(SignOnUser("User " + std::to_string(GetLast("users", "id")))); }},
        {"transactions", [] { EXPECT_TRUE(MasterType().Write()); }},
        {"report_definitions",
         [] {
             std::uint32_t added = 0;
             EXPECT_OK(WriteReportDefinition(added, ReportBytes(3)));
         }},
        {"online_banks",
         [] {
             GetPersistantID(("Bank " + std::to_string(GetLast("online_banks", "id"))).c_str());
         }},
        {"template_layouts",
         [] {
             CFormStyle style(CF_INVOICE, 0, featurePlain);
             style.SetUpNew(("Plain " + std::to_string(GetLast("template_layouts", "id"))).c_str(),
                            true, true);
             EXPECT_EQ(style.Save(), Result::ok);
         }},
    };
    for (const char* version : {"this", "an older"}) {
        for (const auto& [table, add] : all) {
            SCOPED_TRACE(std::string(table) + " in a file of " + version + " version");
            add();
            if (*version == 'a') {
                EXPECT_OK(Db().Execute("DROP TABLE record_numbers"));
                Reopen();
            }
            const std::int64_t lost = GetLast(table, "id");
            // An empty table would make the comparison below meaningless.
            ASSERT_GT(lost, 0);
            LoseLast(table, "id");
            add();
            // Exactly one higher: the lost number isn't used again, and none is skipped either.
            EXPECT_EQ(GetLast(table, "id"), lost + 1);
        }
    }
}

TEST_F(LastRecordTest, LeaveTheirNumbersHoweverTheirTransactionsEnd) {
    const auto add = [] {
        std::uint32_t added = 0;
        EXPECT_OK(WriteReportDefinition(added, ReportBytes(3)));
        return added;
    };
    // The record is gone at once, so the table alone can't tell that its number was used.
    const auto addAndDelete = [&] {
        const std::uint32_t added = add();
        EXPECT_OK(RptMemDeleteRec(added));
        return added;
    };
    const std::uint32_t first = addAndDelete();
    {
        DBMgr::DMTransactionHelper larger;
        EXPECT_EQ(addAndDelete(), first + 1);
        {
            const DBMgr::DMTransactionHelper undone;
            // If first is 1, this gets 3. It is undone with its block, so the next call gets 3
            // again, while the 2 from before stays used.
            EXPECT_EQ(addAndDelete(), first + 2);
        }
        EXPECT_EQ(addAndDelete(), first + 2);
        // Some records are added only when all others are written.
        struct Last : Approve<DBMgr::ApproveDataCommit> {
            explicit Last(std::function<void()> add) : m_add(std::move(add)) {}
            // Runs during the commit of larger, so a number given out this late must be noted in
            // the same transaction.
            void OnApprove(Util::Status&, const DBMgr::ApproveDataCommit*) override { m_add(); }
            std::function<void()> m_add;
        } last([&] { EXPECT_EQ(addAndDelete(), first + 3); });
        EXPECT_OK(larger.Commit());
    }
    Reopen();
    {
        const DBMgr::DMTransactionHelper undone;
        // Undone as well, this time without a larger transaction around it and after a reopening,
        // so the same number comes again below.
        EXPECT_EQ(addAndDelete(), first + 4);
    }
    EXPECT_EQ(addAndDelete(), first + 4);
}

}  // namespace
