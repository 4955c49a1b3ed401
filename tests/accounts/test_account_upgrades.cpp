// Accounts as an early version of the program stored them.
#include "platform/toolbench/dates.h"
#include "platform/toolbench/record_layout.h"
#include "platform/viewmemo/list_preferences.h"
#include "tests/accounts/accounts.h"

using namespace OvEnumerations;

namespace {

// What version 41 packed into a record, in its order.
struct Version41 {
    // Every member has a default, so each record in the tests starts as a complete bank account,
    // and a test sets only what differs.
    char number[8] = "10100";
    char name[32] = "Checking";
    // The amount is held in units, so 125 becomes 125 times unitsPerWhole. The upgrade has to give
    // back exactly these units.
    BalType balance = BalType::FromUnits(125 * BalType::unitsPerWhole, 0);
    std::int16_t color[3] = {1, 2, 3};
    std::int32_t reimbursement = 0, parent = 0;
    std::int16_t type = ACCNT_BANK, special = 0, subLevel = 0;
    // Each of these takes a whole byte here, but the layout stores it as a flag of size 1.
    std::uint8_t reimbursable = 0, oneLine = 1, deleted = 0, online = 0, hidden = 1, tab = 0,
                 checks = 1;
    std::int16_t deleteCount = 0;
    char bankNumber[26] = "0012345678";
    char description[30] = "For everyday payments";
    char documents[2][21] = {"105", "104"};
    std::int32_t accounts[5] = {}, rest = 0, created = 0, modified = 0;
    DateType32 dates[7] = {};
    std::int16_t taxLine = 0;
    char memo[100] = "";
};

#define AT(member) offsetof(Version41, member)
// The order of the entries is the order in the stored record, while the offsets say where each
// value lies in the struct. The two orders may differ: taxLine is stored before created and
// modified but lies after them in the struct. A new member needs an entry here, at the place it
// has in the record.
constexpr OVDataDict layout[] = {
    {OVDataDict::text, 8, AT(number)},
    {OVDataDict::text, 32, AT(name)},
    {OVDataDict::amount6, 0, AT(balance)},
    {OVDataDict::integer16, 0, AT(color[0])},
    {OVDataDict::integer16, 0, AT(color[1])},
    {OVDataDict::integer16, 0, AT(color[2])},
    {OVDataDict::integer32, EL_ACCNT, AT(reimbursement)},
    {OVDataDict::integer32, EL_ACCNT, AT(parent)},
    {OVDataDict::beginFlags},
    {OVDataDict::bits, 5, AT(type)},
    {OVDataDict::bits, 5, AT(special)},
    {OVDataDict::bits, 4, AT(subLevel)},
    {OVDataDict::flag, 1, AT(reimbursable)},
    {OVDataDict::flag, 1, AT(oneLine)},
    {OVDataDict::flag, 1, AT(deleted)},
    {OVDataDict::flag, 1, AT(online)},
    {OVDataDict::flag, 1, AT(hidden)},
    {OVDataDict::flag, 1, AT(tab)},
    {OVDataDict::flag, 1, AT(checks)},
    {OVDataDict::endFlags},
    {OVDataDict::integer16, 0, AT(deleteCount)},
    {OVDataDict::text, 26, AT(bankNumber)},
    {OVDataDict::text, 30, AT(description)},
    {OVDataDict::text, 21, AT(documents[0])},
    {OVDataDict::text, 21, AT(documents[1])},
    {OVDataDict::integer32, EL_ACCNT, AT(accounts[0])},
    {OVDataDict::oldDate, 0, AT(dates[0])},
    {OVDataDict::integer32, EL_ACCNT, AT(accounts[1])},
    {OVDataDict::oldDate, 0, AT(dates[1])},
    {OVDataDict::oldDate, 0, AT(dates[2])},
    {OVDataDict::oldDate, 0, AT(dates[3])},
    {OVDataDict::oldDate, 0, AT(dates[4])},
    {OVDataDict::oldDate, 0, AT(dates[5])},
    {OVDataDict::integer32, EL_ACCNT, AT(accounts[2])},
    {OVDataDict::integer32, EL_NAME, AT(accounts[3])},
    {OVDataDict::integer32, 0, AT(rest)},
    {OVDataDict::integer16, 0, AT(taxLine)},
    {OVDataDict::created, 0, AT(created)},
    {OVDataDict::modified, 0, AT(modified)},
    {OVDataDict::oldDate, 0, AT(dates[6])},
    {OVDataDict::text, 100, AT(memo)},
    {},
};

// The first versions stored fewer of these fields, and two of them narrower.
std::vector<OVDataDict> FirstLayout() {
    // An entry carries no name, so its offset is what tells which member it describes. Leaving a
    // field out of the first layout means listing its offset here.
    constexpr std::size_t later[] = {AT(deleted),  AT(online),  AT(hidden),  AT(tab),
                                     AT(checks),   AT(taxLine), AT(created), AT(modified),
                                     AT(dates[6]), AT(memo)};
    std::vector<OVDataDict> first;
    // The field is a copy, so narrowing it below leaves the table for version 41 as it is.
    for (OVDataDict field : layout) {
        if (std::ranges::count(later, field.offset)) continue;
        // Four bits instead of five leave room for 16 different values.
        if (field.offset == AT(special)) field.size = 4;
        // The count of 16 bits becomes a single byte of text, read from the same place in the
        // struct.
        if (field.offset == AT(deleteCount)) field = {OVDataDict::text, 1, AT(deleteCount)};
        // The markers around the flags and the empty last entry have to get through as well. The
        // result is handed on as a bare pointer without a count, so only that last entry can show
        // where the table ends.
        first.push_back(field);
    }
    return first;
}
#undef AT

}  // namespace

// The parameter is the kind of file. Each test writes it into company_file before Reopen, so the
// same records are taken over once as sql and once as records.
struct AccountUpgradeTest : AccountTest, testing::WithParamInterface<FileKind> {};
INSTANTIATE_TEST_SUITE_P(Files, AccountUpgradeTest,
                         testing::Values(FileKind::sql, FileKind::records));

// Stores three accounts in the narrow first layout and reopens the file as version 5. What is
// checked afterwards has no value in those records, so it can only come from the upgrade.
TEST_P(AccountUpgradeTest, GivesTheFirstAccountsWhatTheyLack) {
    EXPECT_OK(Db().Execute("UPDATE company_file SET kind = " +
                           std::to_string(static_cast<int>(GetParam()))));
    Version41 gone, cost, freight;
    // The first layout has no flag for deleted accounts. This byte at the start of the number
    // marks one instead, so record 1 must be missing from the list below.
    gone.number[0] = 0x7F;
    std::strcpy(cost.name, "Cost");
    std::strcpy(freight.name, "Freight");
    // Two accounts share the type, but a role belongs to one account. The first, record 2, is to
    // get it, and record 3 stays ordinary.
    cost.type = freight.type = ACCNT_COST_OF_GOODS_SOLD;
    const std::vector<OVDataDict> first = FirstLayout();
    int recNum = 0;
    for (Version41* account : {&gone, &cost, &freight}) {
        StoreOld(EL_ACCNT, ++recNum, {first.data(), sizeof(Version41)}, *account);
    }
    // The version has to be lowered before Reopen, because opening the file is what starts the
    // upgrade.
    EXPECT_OK(DBMgr::DBManager::GetActiveFileMgr()->SetFileVersion(5));
    Reopen();

    EXPECT_EQ(Names(GetAccntListPtr()), "Cost Freight");
    const CAccnt found(2, featurePlain);
    EXPECT_EQ(found.GetSpecial(), SPECIAL_COST_OF_GOODS_SOLD);
    EXPECT_EQ(CAccnt(3, featurePlain).GetSpecial(), SPECIAL_NONE);
    // All stored dates are 0, so today's date shows that the upgrade filled them in.
    EXPECT_EQ(found.GetServiceChargeDate(), GetSystemDate());
    EXPECT_EQ(found.GetInterestDate(), GetSystemDate());
}

TEST_P(AccountUpgradeTest, TakesOverTheAccountsOfEarlyVersions) {
    EXPECT_OK(Db().Execute("UPDATE company_file SET kind = " +
                           std::to_string(static_cast<int>(GetParam()))));
    Version41 checking, petty;
    std::strcpy(petty.name, "Petty Cash");
    // The parent is named by record number, so checking has to be stored as record 1 below.
    petty.parent = 1;
    petty.subLevel = 1;
    petty.oneLine = 0;
    const DataListInfo info(layout, sizeof(Version41));
    StoreOld(EL_ACCNT, 1, info, checking);
    StoreOld(EL_ACCNT, 2, info, petty);
    EXPECT_OK(DBMgr::DBManager::GetActiveFileMgr()->SetFileVersion(41));
    Reopen();

    EXPECT_EQ(Names(GetAccntListPtr()), "Checking Petty Cash");
    const CAccnt found(1, featurePlain);
    EXPECT_STREQ(found.GetNumber(), "10100");
    EXPECT_STREQ(found.GetDesc(), "For everyday payments");
    EXPECT_STREQ(found.GetBankNum(), "0012345678");
    EXPECT_EQ(Balance(1), 125);
    EXPECT_EQ(found.GetEndingBalHome().GetUnits(), checking.balance.GetUnits());
    EXPECT_TRUE(found.GetCheckToSend());
    EXPECT_FALSE(found.GetIsHidden()) << "the flag meant something else then";
    // The record holds 0 for both created and modified, yet the account must end up with a time.
    EXPECT_GT(found.GetTimeStamp(), 0);
    EXPECT_EQ(CAccnt(2, featurePlain).GetParent().GetRecNum(), 1);

    // Whether an account shows on one line moves from its record to the preferences of a user,
    // stored under the number of the account. Record 1 keeps the default of 1, record 2 was set to
    // 0.
    for (const auto& [account, oneLine] : {std::pair{1, true}, std::pair{2, false}}) {
        Viewmemo::IDBUserEdlistPref preferences;
        preferences.SetUserId(1);
        preferences.SetEdlistId(account);
        EXPECT_TRUE(preferences.Load().Succeeded());
        EXPECT_EQ(preferences.GetIsOneLine(), oneLine);
    }
}

// Writes a current account back as an old record, removes the current one and lets Reopen restore
// it. The 120 characters of the description would not fit the 30 bytes of version 41, so a cut on
// the way would show.
TEST_P(AccountUpgradeTest, TakesOverWhatWasWrittenBackForAnOlderVersion) {
    const std::string description(120, 'd');
    CAccnt account = Make(ACCNT_BANK, "Checking");
    account.SetDesc(description.c_str(), nobody);
    account.SetBalance(Dollars(125), nobody);
    ASSERT_EQ(account.Save(), Result::ok);
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    ASSERT_TRUE(account.ReverseMigrateElement(file, file));
    EXPECT_EQ(Count("old_records"), 1);
    // With blobs on both sides instr compares bytes. The name must not stand in the record as
    // plain text.
    EXPECT_EQ(Count("old_records WHERE instr(bytes, CAST('Checking' AS BLOB))"), 0);
    // Deleting the row directly leaves the old record and the transactions alone, so the account
    // can only come back from old_records.
    EXPECT_OK(
        Db().Execute("DELETE FROM accounts WHERE name = 'Checking';"
                     " UPDATE company_file SET kind = " +
                     std::to_string(static_cast<int>(GetParam()))));
    EXPECT_OK(file->SetFileVersion(240));
    Reopen();

    const CAccnt found(account.GetRecNum(), featurePlain);
    EXPECT_STREQ(found.GetName(), "Checking");
    EXPECT_EQ(found.GetDesc(), description);
    EXPECT_EQ(Balance(found.GetRecNum()), 125);
    // A record that was taken over must be gone, or the next opening would find it again.
    EXPECT_EQ(Count("old_records"), 0);
}
