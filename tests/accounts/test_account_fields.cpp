// Accounts as their field dictionary and their dump hand them out.
#include <fstream>

#include "platform/rollbook/bucket.h"
#include "tests/accounts/accounts.h"

namespace {

using namespace OvEnumerations;

// Reads accounts through the field dictionary, its labels, an open edit form and the text dump,
// and compares the answers with what was saved. Each test starts with a bank that has 100 of its
// own and savings with 20 below it, so the bank's total is 120. The members are set up in the
// order of their declaration, which matters because savings needs the record number in bank.
class AccountFieldsTest : public AccountTest {
  protected:
    // Turns the balances back on after the test that hides them, even if an ASSERT has left it
    // early.
    ~AccountFieldsTest() override { SetShowBalances(true); }

    // Answers -1 when the field gives no record number at all, which keeps that apart from a
    // record number of 0, as field 22 gives for savings.
    int Named(short field, int account) {
        const auto named =
            fields.GetValue(field, account, dictRecordNumber).Get<Bucket::RecordNumber>();
        return named ? named->recNum : -1;
    }

    CElComponent& fields = *ElDictGetComponent(GetAccntListPtr());
    const int bank = AddAccount(ACCNT_BANK, "Bank", 0, 100);
    const int savings = AddAccount(ACCNT_BANK, "Savings", bank, 20);
};

TEST_F(AccountFieldsTest, BalancesComeAsTextOrAsAmounts) {
    const int sales = AddAccount(ACCNT_INCOME, "Sales");
    EXPECT_EQ(fields.GetText(7, bank), "100.00");
    EXPECT_EQ(fields.GetValue(7, bank, dictRawAmount).Get<BalType>(), Dollars(100));
    EXPECT_EQ(fields.GetValue(8, bank, 0, formatRaw).Get<BalType>(), Dollars(120));
    EXPECT_EQ(fields.GetValue(24, sales).Get<std::string>(), "") << "income has no total";
    for (const short total : {8, 24}) {
        EXPECT_EQ(fields.GetText(total, Special(SPECIAL_UNDEPOSITED)), "0.00") << total;
    }

    // This account is never saved; it stands for the bank while someone edits it. Its 7 replaces
    // the stored 100, and the stored 20 of savings is added: 27.
    AccntType edited(featurePlain);
    edited.endingBal = Dollars(7);
    Bucket total;
    fields.GetString(8, 0, formatUsual, &edited, bank, &total);
    EXPECT_EQ(total.Get<std::string>(), "27.00");

    SetShowBalances(false);
    for (const short field : {7, 8, 23, 24}) {
        EXPECT_EQ(fields.GetValue(field, bank).Get<std::string>(), "") << field;
        // With balances hidden the raw value is still an amount, marked by its flags. The kind is
        // asserted first, because the flags are read through the result of Get.
        const Bucket raw = fields.GetValue(field, bank, dictRawAmount);
        ASSERT_EQ(raw.GetKind(), FIELD_AMOUNT) << field;
        EXPECT_EQ(raw.Get<BalType>()->flags, 0x30) << field;
    }
}

TEST_F(AccountFieldsTest, StoredFieldsAreServedByTheEngine) {
    Bucket computed;
    // GetString leaves the bucket empty for a stored field, while GetValue and GetText still
    // answer with its content.
    fields.GetString(3, 0, formatUsual, savings, &computed);
    EXPECT_EQ(computed.GetCount(), 0u);
    EXPECT_EQ(fields.GetText(3, savings), "Savings");
    EXPECT_EQ(fields.GetText(2, savings), "Bank");
    EXPECT_EQ(Named(2, savings), bank);
    EXPECT_EQ(Named(22, savings), 0);
    EXPECT_EQ(fields.GetValue(16, bank, dictRawNumber).Get<std::int16_t>(), 0);
    EXPECT_EQ(fields.GetValue(16, bank, dictRawNumber + 1).GetKind(), FIELD_TEXT);

    const CSalesTaxCode code(1, featurePlain);
    CAccnt rent = Make(ACCNT_EXPENSE, "Rent");
    ASSERT_EQ(rent.SetTaxCode(code, nobody), Result::ok);
    ASSERT_EQ(rent.Save(), Result::ok);
    EXPECT_EQ(fields.GetText(20, rent.GetRecNum()), code.GetName());
    EXPECT_EQ(Named(20, rent.GetRecNum()), 1);
    EXPECT_EQ(fields.GetValue(5, rent.GetRecNum(), 0, formatRaw).Get<std::int16_t>(),
              ACCNT_EXPENSE);
    EXPECT_EQ(fields.GetValue(17, rent.GetRecNum(), 0, formatRaw).Get<std::int32_t>(),
              rent.GetTimeStamp());
}

TEST_F(AccountFieldsTest, LabelsAndPickLists) {
    EXPECT_EQ(fields.GetEntries().size(), 25u);
    EXPECT_EQ(fields.GetSecondLabel(12), "Income Tax Line");
    EXPECT_TRUE(fields.GetPickList(12));
    EXPECT_TRUE(fields.GetPickList(16));
    EXPECT_FALSE(fields.GetPickList(13));

    EXPECT_EQ(fields.GetLabel(23), "Home Balance");
    CCurrency yen(0, featurePlain);
    yen.SetName("Yen", nobody);
    yen.SetCode("JPY", nobody);
    ASSERT_EQ(yen.Save(), Result::ok);
    EXPECT_OK(PrefsChange([&](PrefsTag& preferences) {
        preferences.SetUseMultiCurrency(true);
        preferences.SetHomeCurrency(yen);
    }));
    EXPECT_EQ(fields.GetLabel(23), "Home Balance (JPY)");
}

TEST_F(AccountFieldsTest, AnOpenFormFollowsTheInactiveFlag) {
    FormWinTag* form = EdListDoEdit(GetAccntListPtr(), 0, savings);
    ASSERT_TRUE(form);
    const CAbstractEdListElement& edited = *EdListGetFormElement(form);
    // Both are separate objects, so the form can tell its own account only by the record: the
    // message about bank changes nothing, the one about savings does.
    const CAccnt other(bank, featurePlain), same(savings, featurePlain);
    GetAccntListPtr()->Send(ELMSG_HIDDEN_FLAG_CHANGED, 0, form, setInactive, &other);
    EXPECT_FALSE(edited.GetIsHidden());
    GetAccntListPtr()->Send(ELMSG_HIDDEN_FLAG_CHANGED, 0, form, setInactive, &same);
    EXPECT_TRUE(edited.GetIsHidden());
    EXPECT_TRUE(edited.GetOldEditData()->GetIsHidden());
    EXPECT_EQ(form->Find(CAccnt::info.hiddenField)->value, FormValue(1));
}

TEST_F(AccountFieldsTest, ADumpNamesTheParent) {
    const std::string file = folder / "dump";
    CAccnt(savings, featurePlain).DumpData(file.c_str());
    std::string dump;
    // The delimiter is a character that the text doesn't contain, so this reads the file to its
    // end.
    std::getline(std::ifstream(file), dump, '\0');
    EXPECT_TRUE(dump.starts_with("\n<AccountObject>\n<Name>Savings</Name>\n")) << dump;
    EXPECT_NE(dump.find("\t<FullName>Bank</FullName>\n</ParentRef>\n"), std::string::npos) << dump;
    EXPECT_TRUE(dump.ends_with("</HasAttachments>\n</AccountObject>\n")) << dump;
}

}  // namespace
