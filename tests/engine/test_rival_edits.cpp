// Two who edit one name or item at the same time, and books that have lost a record.
#include "lists/items/el_citem.h"
#include "platform/rollbook/verify.h"
#include "platform/wageworks/payroll_employee.h"
#include "tests/accounts/accounts.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

class RivalEditTest : public AccountTest {
  protected:
    static int AddName(NameTypeType type) {
        const auto made = MakeFor(EL_NAME);
        auto& name = static_cast<CName&>(*made);
        EXPECT_EQ(name.SetType(type), Result::ok);
        EXPECT_EQ(name.SetFirst(std::string(name.GetName()).c_str()), Result::ok);
        EXPECT_EQ(made->Save(), Result::ok);
        return made->GetRecNum();
    }
    // The second is told of the first, and tries again.
    static void SaveBoth(Element& first, Element& second) {
        ASSERT_EQ(first.Save(), Result::ok);
        EXPECT_EQ(second.Save(), ListResult::noWriteLock);
        EXPECT_EQ(second.Save(), Result::ok);
    }
};

TEST_F(RivalEditTest, BothKeepWhatTheyChangedOfACard) {
    const int customer = AddName(NAME_CUSTOMER);
    CName mine(customer, featurePlain), theirs(customer, featurePlain);
    mine.SetNameOnCard("A. Adams");
    theirs.SetCreditCardZip("97301");
    SaveBoth(theirs, mine);
    const CName stored(customer, featurePlain);
    EXPECT_STREQ(stored.GetNameOnCard().c_str(), "A. Adams");
    EXPECT_STREQ(stored.GetCreditCardZip().c_str(), "97301");
}

TEST_F(RivalEditTest, BothKeepWhatTheyChangedOfAnEmployee) {
    const int employee = AddName(NAME_EMPLOYEE);
    CName mine(employee, featurePlain), theirs(employee, featurePlain);
    const DateType32 hired{1, 3, 2020}, released{1, 3, 2025};
    CPayrollEmployee::DownCast(mine).SetHireDate(hired);
    CPayrollEmployee::DownCast(theirs).SetReleaseDate(released);
    SaveBoth(theirs, mine);
    const CName stored(employee, featurePlain);
    EXPECT_EQ(CPayrollEmployee::DownCast(stored).GetHireDate(), hired);
    EXPECT_EQ(CPayrollEmployee::DownCast(stored).GetReleaseDate(), released);
}

TEST_F(RivalEditTest, AVendorsBankIsCarriedOver) {
    const int vendor = AddName(NAME_VENDOR);
    CName mine(vendor, featurePlain), theirs(vendor, featurePlain);
    StoreText(mine.GetVendorDirDepAccountDataPtr()->bankName, "First Bank");
    mine.SetVendorDirDepAccountInfoUpdated();
    theirs.SetCompanyName("Acme");
    SaveBoth(theirs, mine);
    CName stored(vendor, featurePlain);
    EXPECT_STREQ(stored.GetVendorDirDepAccountDataPtr()->bankName, "First Bank");
    EXPECT_STREQ(stored.GetCompanyName(), "Acme");
}

TEST_F(RivalEditTest, TheLinesOfAGroupAreNeverMixed) {
    const CItem first(AddTo(EL_ITEM), featurePlain), second(AddTo(EL_ITEM), featurePlain);
    CItem theirs(0, featurePlain);
    theirs.SetName("Kit");
    theirs.SetType(ITEM_GROUP);
    theirs.SetSubCount(2);
    theirs.SetSubItem(0, first);
    theirs.SetSubItem(1, second);
    ASSERT_EQ(theirs.Save(), Result::ok);
    CItem mine(theirs.GetRecNum(), featurePlain);
    mine.SetGroupQty(1, Dollars(5));
    theirs.SetSubItem(0, second);
    theirs.SetSubCount(1);
    SaveBoth(theirs, mine);
    const CItem stored(theirs.GetRecNum(), featurePlain);
    EXPECT_EQ(stored.GetSubCount(), 1);
    EXPECT_EQ(stored.GetSubItem(0), second);
}

using LostRecordTest = AccountTest;

TEST_F(LostRecordTest, TheLastAccountComesBackWithItsBalance) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), lost = AddAccount(ACCNT_BANK, "Till");
    ASSERT_EQ(lost, GetAccntListPtr()->GetFileCount());
    Post(bank, lost, 40);
    EXPECT_OK(Db().Execute("DELETE FROM accounts WHERE name = 'Till'"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), false), 1);
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 0);
    EXPECT_EQ(Balance(lost), 40);
    EXPECT_GT(AddAccount(ACCNT_BANK, "Savings"), lost);
}

TEST_F(LostRecordTest, ACurrencyCanBeCompletedByHand) {
    const int lost = AddTo(EL_CURRENCY);
    AddTo(EL_CURRENCY);
    EXPECT_OK(Db().Execute("DELETE FROM currencies WHERE recnum = " + std::to_string(lost)));
    Reopen();
    EXPECT_EQ(EdListVerify(GetCurrencyListPtr(), true), 0);
    CCurrency currency(lost, featurePlain);
    EXPECT_EQ(currency.SetCode("THA", nobody), Result::ok);
    EXPECT_EQ(currency.SetName("Thaler", nobody), Result::ok);
    EXPECT_EQ(currency.Save(), Result::ok);
    EXPECT_TRUE(CCurrency(lost, featurePlain).GetIsUserDefinedCurrency());
}

}  // namespace
