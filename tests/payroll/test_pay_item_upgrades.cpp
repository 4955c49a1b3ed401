// The payroll items of older files: their records, and the conversions that run once.
#include "lists/accounts/el_caccnt.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_services.h"
#include "lists/payroll/el_pitem_update.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "tests/payroll/payroll.h"

using namespace OvEnumerations;

namespace {

constexpr StateType newJersey{32}, oregon{38};

// In the word of flags of the files up to version 68.
constexpr std::uint32_t gross = 1, withholdingBit = 1 << 1, ofEmployee = 1 << 24,
                        companyPays = 1 << 26, employeePays = 1 << 27, local = 1 << 28;
// The code takes the bits from 16 to 23, just below ofEmployee at bit 24, so it has to stay under
// 256. Kind(5), for instance, is 0x50000.
constexpr std::uint32_t Kind(int code) { return code << 16; }

// Upgrade fills the emptied table with raw records in the layout of an older version and reopens
// the file, which sets off the conversions that run on opening. Conversions that don't run there
// are called by the tests themselves. The results are read back through CCPayItem, by record
// number.
class PayItemUpgradeTest : public PayrollTest {
  protected:
    static StoredPayItem Old(const char* name, PayItemTypeType type, std::uint32_t flags = 0) {
        StoredPayItem old;
        StoreText(old.item.name, name);
        old.item.type = type;
        old.flags = flags;
        return old;
    }
    // Their record numbers count from 1 on.
    void Upgrade(int version, std::vector<StoredPayItem> records) {
        const std::vector<OVDataDict> layout = GetOldPayItemLayout(version);
        // Items that are already there could hold the numbers 1, 2 and so on, under which the old
        // records are stored.
        EXPECT_OK(Db().Execute("DELETE FROM payroll_items"));
        // The version has to be in the file before Reopen, because the conversions on opening go
        // by it.
        SetVersion(version);
        int recNum = 0;
        for (StoredPayItem& old : records) {
            StoreOld(EL_PAYITEM, ++recNum, DataListInfo(layout.data(), sizeof old), old);
        }
        Reopen();
    }
    static CCPayItem Item(int recNum) { return CCPayItem(recNum, featurePlain); }
};

TEST_F(PayItemUpgradeTest, TheOldestRecordsPassEveryStep) {
    // The place of a row is its record number, from 1 on. City and County carry the same flags and
    // differ only in name, yet get the trackings 17 and 19. Of the two disability taxes, New
    // Jersey's stays one, while Oregon's becomes a deduction.
    const struct {
        const char* name;
        PayItemTypeType type;
        std::uint32_t flags;
        StateType state;
        // What it becomes; null for the same name.
        const char* newName;
        PayItemTypeType newType;
        int special, tracking;
        bool isEmployees;
    } cases[] = {
        {"Sick Salary", PAYITEM_SALARY, 0, {}, nullptr, PAYITEM_SALARY, 8, 1, false},
        {"Vacation Salary",
         PAYITEM_HOURLY_WAGE,
         0,
         {},
         "x_Vacation Salary",
         PAYITEM_HOURLY_WAGE,
         0,
         1,
         false},
        {"FIT", PAYITEM_FEDERAL_TAX, Kind(16), {}, nullptr, PAYITEM_FEDERAL_TAX, 5, 20, true},
        {"FICA", PAYITEM_FEDERAL_TAX, Kind(2), {}, nullptr, PAYITEM_FEDERAL_TAX, 2, 40, false},
        {"Tips", PAYITEM_ADDITION, gross, {}, nullptr, PAYITEM_ADDITION, 0, 1, false},
        {"City", PAYITEM_DEDUCTION, local, {}, nullptr, PAYITEM_OTHER_TAX, 0, 17, true},
        {"County", PAYITEM_DEDUCTION, local, {}, nullptr, PAYITEM_OTHER_TAX, 0, 19, true},
        {"SDI", PAYITEM_STATE_DISABILITY, companyPays, newJersey, nullptr, PAYITEM_STATE_DISABILITY,
         0, 42, false},
        {"Fund", PAYITEM_STATE_DISABILITY, ofEmployee | employeePays, oregon, "", PAYITEM_DEDUCTION,
         0, 3, true},
    };
    std::vector<StoredPayItem> records;
    for (const auto& each : cases) {
        records.push_back(Old(each.name, each.type, each.flags));
        records.back().item.state = each.state;
    }
    Upgrade(10, records);
    // Oregon's item gets a name that the program builds, so the table marks it with an empty
    // string and the expected text comes from the same function.
    char fund[32];
    GetSDI_PayItemName(fund, oregon, PAYITEM_DEDUCTION);
    int recNum = 0;
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const CCPayItem item = Item(++recNum);
        // The pointer is tested before it is dereferenced: null keeps the old name, an empty
        // string stands for the built one, and anything else is the new name itself.
        EXPECT_STREQ(item.GetName(), !each.newName   ? each.name
                                     : *each.newName ? each.newName
                                                     : fund);
        EXPECT_EQ(item.GetPayItemType(), each.newType);
        EXPECT_EQ(item.GetSpecial(), each.special);
        EXPECT_EQ(item.GetW2Tracking(), each.tracking);
        EXPECT_EQ(item.GetIsEmployeeRec(), each.isEmployees);
        // Of these rows, only the two local deductions have turned into taxes that the user
        // defined.
        EXPECT_EQ(item.IsUserDefinedTax(), each.newType == PAYITEM_OTHER_TAX);
    }
    EXPECT_TRUE(PrefGetPrefHandleRef()->GetModifiedSDIPayItem());
}

TEST_F(PayItemUpgradeTest, TheFirstAdditionTrackedAsTheCreditBecomesIt) {
    const int account = Add<CAccnt>("Advances");
    std::vector records{Old("Advance", PAYITEM_ADDITION), Old("Second", PAYITEM_ADDITION),
                        Old("FIT", PAYITEM_FEDERAL_TAX, Kind(5)),
                        Old("Pension", PAYITEM_DEDUCTION, gross | withholdingBit)};
    // Both additions claim the tracking of the credit, but only one item can be it: record 1
    // becomes the credit and record 2 loses its tracking.
    records[0].item.w2Tracking = records[1].item.w2Tracking = W2TrackingTypeType{5};
    records[0].item.expenseAccount = account;
    Upgrade(60, records);
    EXPECT_TRUE(Item(1).IsSpecial(SPECIAL_PAY_EARNED_INCOME_CREDIT));
    EXPECT_EQ(Item(2).GetW2Tracking(), W2_NONE);

    EXPECT_TRUE(OVPUpdateTaxDependency());
    // The pension was flagged for withholding, so it has to affect both the credit in record 1 and
    // the withholding in record 3. Sorting keeps the check independent of the order in the list.
    std::vector<int> taxes = Item(4).GetAffectedTaxes();
    std::ranges::sort(taxes);
    EXPECT_EQ(taxes, (std::vector{1, 3}));

    MasterType paycheck;
    paycheck.SetViewType(TVIEW_PAYCHECK);
    paycheck.SetDate(GetSystemDate());
    TargType lines[2];
    {
        // The paycheck and its lines are committed together; an assertion that fails on the way
        // leaves before the commit.
        DBMgr::DMTransactionHelper transaction;
        ASSERT_TRUE(paycheck.Write());
        lines[0].SetPayItem(Item(1));
        for (const int sign : {1, -1}) {
            // The positive sign gives index 0 and the negative one index 1, so the lines hold
            // 25.00 and -25.00 and the paycheck balances. Only the first line carries the item.
            TargType& line = lines[sign < 0];
            line.SetAccnt(CAccnt(account, featurePlain));
            line.SetAmount(Cents(sign * 2500));
            line.SetMaster(paycheck);
            ASSERT_TRUE(line.Write());
        }
        EXPECT_OK(transaction.Commit());
    }
    EXPECT_TRUE(UpdateAEICTransaction()) << CCPayItem::LastFailure().c_str();
    // The object still holds what was written before the conversion, so the line has to be read
    // again.
    ASSERT_TRUE(lines[0].Read(lines[0].GetRecNum()));
    // Without this check the next one would also pass if the item's liability account were still
    // the old account.
    EXPECT_NE(lines[0].GetAccnt().GetRecNum(), account);
    EXPECT_EQ(lines[0].GetAccnt().GetRecNum(), Item(1).GetLiabilityAccount().GetRecNum());
    EXPECT_GT(Item(1).CountTargetsWithThisPayItem(), 1);
}

TEST_F(PayItemUpgradeTest, LaterRecordsGetTheirServiceNumberAndTheSignOfOldRates) {
    // The service has to be running before Upgrade, because the numbers are given out while the
    // file is reopened.
    EXPECT_OK(PayrollService::SetState(PayrollService::assisted, PayrollService::running));
    Upgrade(99, {Old("Tips", PAYITEM_ADDITION), Old("Loan", PAYITEM_ADDITION)});
    EXPECT_TRUE(Item(1).GetToSend());
    EXPECT_EQ(Item(1).GetPayrollServiceID(), 1);
    EXPECT_EQ(Item(2).GetPayrollServiceID(), 2);

    StoredPayItem tax = Old("SDI", PAYITEM_STATE_DISABILITY);
    tax.item.state = newJersey;
    tax.item.isEmployeeRec = true;
    // An old rate of an employee's tax was stored without a sign: 0.50 has to come out as -0.50,
    // since it is taken from the employee.
    tax.item.oldRates[0] = {Cents(50), {1, 1, 2005}};
    // This empties the table again, so the tax is record 1 in place of Tips.
    Upgrade(404, {tax});
    EXPECT_EQ(Item(1).GetHistoricalRate(0).rate, Cents(-50));
}

TEST_F(PayItemUpgradeTest, CommissionsAndTaxesWithoutALawBecomeOtherItems) {
    std::vector records{
        Old("Share", PAYITEM_COMMISSION),      Old("Tithe", PAYITEM_COMMISSION),
        Old("CA", PAYITEM_STATE_UNEMPLOYMENT), Old("NJ", PAYITEM_STATE_UNEMPLOYMENT),
        Old("Transit", PAYITEM_OTHER_TAX),     Old("County", PAYITEM_OTHER_TAX)};
    records[0].item.w2Tracking = W2_COMPENSATION;
    records[2].item.state = GetStateTypeFromString("CA");
    records[3].item.state = newJersey;
    records[2].item.isEmployeeRec = records[3].item.isEmployeeRec = true;
    records[4].item.locality = 60;
    records[5].item.locality = userDefinedLocality;
    records[4].item.w2Tracking = records[5].item.w2Tracking = W2TrackingTypeType{19};
    Upgrade(200, records);
    {
        // The failure lasts for this block. Item 1 must still be a commission afterwards, so that
        // the conversion can be run once more.
        const FailingCommits failing;
        EXPECT_FALSE(UpdateOldCommissionPayItemsTo253());
    }
    EXPECT_EQ(Item(1).GetPayItemType(), PAYITEM_COMMISSION);
    // The conversions run from left to right, and one that fails keeps the later ones from
    // starting.
    EXPECT_TRUE(UpdateOldCommissionPayItemsTo253() && UpdateConvertWrongSUI() && UpdatePITTTypes());
    Reopen();
    for (const int recNum : {1, 2}) {
        EXPECT_EQ(Item(recNum).GetPayItemType(), PAYITEM_ADDITION);
        EXPECT_TRUE(Item(recNum).GetBasedOnQuantity());
    }
    EXPECT_TRUE(Item(1).AffectsTaxes());
    EXPECT_EQ(Item(3).GetPayItemType(), PAYITEM_DEDUCTION);
    EXPECT_EQ(Item(4).GetPayItemType(), PAYITEM_STATE_UNEMPLOYMENT);
    // Both taxes were stored with tracking 19. The one with a locality of its own gets 55, the
    // user-defined one 17.
    EXPECT_EQ(Item(5).GetW2Tracking(), 55);
    EXPECT_EQ(Item(6).GetW2Tracking(), 17);
}

TEST_F(PayItemUpgradeTest, TheHighestRateOfAnEmployeeBecomesTheCompanys) {
    StoredPayItem tax = Old("Transit", PAYITEM_OTHER_TAX);
    tax.item.locality = 60;
    Upgrade(200, {tax});
    AddEmployeeWith(AddItem("Dues", PAYITEM_DEDUCTION));
    const BalType rate = BalType::FromUnits(200'000, BalType::percentage);
    // Gives the employee a release date and the rate for item 1, runs the conversion and returns
    // the rate that the company's item has then.
    const auto convert = [&](DateType32 released) {
        EXPECT_OK(ChangeEmployees([&](EmpType& payroll) {
            payroll.releaseDate = released;
            payroll.localItems = {{.payItem = 1, .locality = 60}};
            SetLocalItemRate(payroll, 1, rate);
        }));
        EXPECT_TRUE(UpdateCompanyRateOtherTaxesTo232());
        return Item(1).GetFlatTaxRate();
    };
    // The released employee has to come first: once the other call has given the item the rate,
    // this comparison could no longer tell whether a released employee was left out.
    EXPECT_NE(convert(GetSystemDate()), rate);
    EXPECT_EQ(convert(NullDate), rate);
}

TEST_F(PayItemUpgradeTest, ANewEmployerNumberReachesTheFederalTaxes) {
    EXPECT_OK(SetStartupPayItem(true));
    EXPECT_TRUE(UpdateIDForFederalPayItems("12-3456789", ""));
    // The check covers every item that the start-up has made, so it counts on all of these being
    // federal taxes.
    ForEachPayItem(0, [](const CCPayItem& tax) { EXPECT_STREQ(tax.GetStateID(), "12-3456789"); });
}

}  // namespace
