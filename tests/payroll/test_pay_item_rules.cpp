// What holds for payroll items whoever writes them: their use, their merging, the items that every
// payroll has, and those of older files.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem.h"
#include "lists/payroll/el_pitem_services.h"
#include "lists/payroll/el_pitem_update.h"
#include "lists/payroll/pay_item_employees.h"
#include "lists/payroll/taxability_lists.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/menu.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/transactions.h"
#include "platform/hostframe/alerts.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/verify.h"
#include "tests/payroll/payroll.h"

using namespace OvEnumerations;

namespace {

class PayItemRulesTest : public PayrollTest {
  protected:
    // Looks the item up anew at each call, so a test sees what is stored and not an object that it
    // has changed itself.
    static CCPayItem Special(SpecialPayItemType kind) {
        CCPayItem item;
        item.FindSpecialPayItem(kind);
        return item;
    }
    static bool AnEmployeeHas(int item) {
        // FindPayItem gives a position, so 0 is a hit and a negative number means that the item is
        // absent.
        return AnyEmployee(
            [=](const EmpType& payroll) { return FindPayItem(payroll.customItems, item) >= 0; });
    }
    static void PutInTemplate(int item) {
        EXPECT_OK(PrefsChange([=](PrefsTag& preferences) {
            // A payroll with nothing but this item, and without amounts, is what the template
            // gets.
            EmpType payroll;
            payroll.customItems.push_back({item, {}, {}});
            preferences.CopyToEmpTemplate(payroll);
        }));
    }
};

TEST_F(PayItemRulesTest, TheItemsOfEveryPayrollAreMadeOnce) {
    // Takes the plain name beforehand, so the payroll's own item has to be called "*Direct
    // Deposit" and must not be confused with this deduction.
    AddItem("Direct Deposit", PAYITEM_DEDUCTION);
    // The second round has to find what the first one made and add nothing.
    for (int round = 0; round < 2; ++round) {
        EXPECT_OK(SetStartupPayItem(true));
        EXPECT_OK(SetStartupDDItem());
    }
    int count = 0;
    ForEachPayItem(0, [&](const CCPayItem&) { ++count; });
    // The user's own deduction and the eight that the two startup calls make.
    EXPECT_EQ(count, 9);
    EXPECT_STREQ(Special(SPECIAL_PAY_DIRECT_DEPOSIT).GetName(), "*Direct Deposit");

    CCPayItem medicare = Special(SPECIAL_PAY_MEDICARE_EMPLOYEE);
    EXPECT_TRUE(medicare.UsesFederal94XPaymentTemplate());
    // Several federal taxes are paid through one template, so the two items must lead to the same
    // record and not to two alike.
    EXPECT_EQ(medicare.GetPaymentTemplate().GetRecNum(),
              Special(SPECIAL_PAY_FEDERAL_WITHHOLDING).GetPaymentTemplate().GetRecNum());
    EXPECT_TRUE(medicare.InUse(false));
    EXPECT_TRUE(OVPPayItemInCrit(medicare, PAYCRIT_EMPLOYEE_FEDERAL));
    EXPECT_FALSE(OVPPayItemInCrit(medicare, PAYCRIT_COMPANY_ITEMS));
    unsigned char quietly = 0;
    EXPECT_TRUE(OVPayLiabAccntInUse(medicare.GetLiabilityAccount(), &quietly));
}

TEST_F(PayItemRulesTest, AnItemOfTheTemplateOrOfAnEmployeeIsInUse) {
    CCPayItem dues(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain),
        fees(AddItem("Fees", PAYITEM_DEDUCTION), featurePlain);
    // Neither is in use to begin with, so the refusals below come from the template and the
    // employee alone.
    EXPECT_FALSE(dues.InUse(false) || fees.InUse(false));
    PutInTemplate(dues.GetRecNum());
    AddEmployeeWith(fees.GetRecNum());
    // Each item has just one user, which shows that either kind is enough to prevent deletion.
    EXPECT_FALSE(dues.DeleteElement());
    EXPECT_FALSE(fees.DeleteElement());
}

TEST_F(PayItemRulesTest, AMergeMovesEverythingOrNothing) {
    const int dues = AddItem("Dues", PAYITEM_DEDUCTION), fees = AddItem("Fees", PAYITEM_DEDUCTION);
    PutInTemplate(dues);
    AddEmployeeWith(dues);
    const auto merge = [&](int into) {
        // Both items are read anew for every attempt, so nothing is carried over from a merge that
        // failed.
        CCPayItem from(dues, featurePlain), to(into, featurePlain);
        person.clicks = {"&Yes"};
        return !Result::Failed(EdListDoMerge(from.GetList(), 0, &from, &to, mergeSameName));
    };
    // A deduction can't be merged into an addition.
    EXPECT_FALSE(merge(AddItem("Tips", PAYITEM_ADDITION)));
    {
        // Commits fail until the end of this block. The merge touches both the employee and the
        // template, and neither may keep the new item.
        const FailingCommits failing;
        EXPECT_FALSE(merge(fees));
    }
    EXPECT_TRUE(AnEmployeeHas(dues));
    EXPECT_TRUE(CCPayItem(dues, featurePlain).IsUsedInEmployeeTemplate());

    EXPECT_TRUE(merge(fees));
    // What follows is then read from the file and not from memory.
    Reopen();
    EXPECT_TRUE(AnEmployeeHas(fees) && !AnEmployeeHas(dues));
    EXPECT_TRUE(CCPayItem(fees, featurePlain).IsUsedInEmployeeTemplate());
}

TEST_F(PayItemRulesTest, APersonDecidesWhichOfTwoRatesSomebodyGets) {
    const int mowing = AddItem("Mowing", PAYITEM_HOURLY_WAGE),
              trees = AddItem("Tree work", PAYITEM_HOURLY_WAGE),
              dues = AddItem("Dues", PAYITEM_DEDUCTION), fees = AddItem("Fees", PAYITEM_DEDUCTION);
    AddEmployeeWith(dues);
    const auto merge = [&](int from, int into) {
        CCPayItem item(from, featurePlain), target(into, featurePlain);
        person.clicks = {"&Yes"};
        return EdListDoMerge(item.GetList(), 0, &item, &target, mergeSameName);
    };
    // A merge would leave one entry where an employee had two. Rates of 20.00 and 28.00 are
    // refused, and so are equal amounts of which only one has a third value, as something would be
    // lost. Equal entries can become one, and a single entry just changes its item. The rows that
    // merge come after the refused ones for the same pair, which need both items.
    const struct {
        int from, into;
        std::vector<CEmpPayItem> earnings, others;
        bool isMerged;
    } cases[] = {
        {trees, mowing, {{mowing, Cents(2000), {}}, {trees, Cents(2800), {}}}, {}, false},
        {fees, dues, {}, {{dues, Cents(-13000), {}}, {fees, Cents(-5000), {}}}, false},
        {fees, dues, {}, {{dues, Cents(-500), {}}, {fees, Cents(-500), Cents(-900)}}, false},
        {trees, mowing, {{mowing, Cents(2000), {}}, {trees, Cents(2000), {}}}, {}, true},
        {fees, dues, {}, {{fees, Cents(-5000), {}}}, true},
    };
    for (const auto& each : cases) {
        EXPECT_OK(ChangeEmployees([&](EmpType& payroll) {
            // Assigning replaces what the previous row left, so each row starts with its own
            // entries only.
            payroll.earnings = each.earnings;
            payroll.customItems = each.others;
        }));
        EXPECT_EQ(!Result::Failed(merge(each.from, each.into)), each.isMerged);
        // A refusal names the employees concerned, each on a line of its own.
        EXPECT_TRUE(each.isMerged || LastMessage().find("\nAnn") != std::string::npos);
    }
}

TEST_F(PayItemRulesTest, AUniqueNameFitsHoweverLongTheTakenOneIs) {
    const std::string longest(31, 'x');
    AddItem(longest.c_str(), PAYITEM_ADDITION);
    CCPayItem item(0, featurePlain);
    ASSERT_EQ(item.SetUniqueName(longest.c_str()), Result::ok);
    // The suffix " {1}" takes four characters, so 27 of the 31 are kept and the name is again 31
    // long.
    EXPECT_EQ(item.GetName(), std::string(27, 'x') + " {1}");
}

TEST_F(PayItemRulesTest, AnItemIsNotSavedWithoutTheLockOfItsTemplate) {
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem item(Special(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT).GetRecNum(), featureSeparateEdit);
    OtherUser ben(path);
    // This is the lock of the template, not of the item. The item's own write lock can still be
    // taken below, and only the save runs into the other user.
    const DBMgr::LockKey held{DBMgr::LockKind::write, EL_PAYMENT_TEMPLATE,
                              item.GetPaymentTemplate().GetRecNum()};
    ASSERT_TRUE(ben.locks->Acquire(held, nullptr));
    ASSERT_TRUE(item.AcquireWriteLock());
    item.SetStateID("12-345");
    // The state ID is stored with the template, so a save that can't lock the template has to fail
    // as a whole.
    EXPECT_TRUE(Result::Failed(item.Save()));
    ben.locks->Release(held);
    // The same object still has the number that it couldn't write, and no one needs to set it
    // again.
    EXPECT_EQ(item.Save(), Result::ok);
    // Gives back the locks that were taken for editing before the company is opened again.
    item.ReleaseAllLocks();
    Reopen();
    EXPECT_STREQ(Special(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT).GetStateID(), "12-345");
}

TEST_F(PayItemRulesTest, AFormerAgencyIsFreeOfAllItemsThatShareTheTemplate) {
    EXPECT_OK(SetStartupPayItem(true));
    const auto payTo = [](SpecialPayItemType kind, const CName& agency) {
        CCPayItem item = Special(kind);
        EXPECT_EQ(item.SetTaxAuthority(agency), Result::ok);
        EXPECT_EQ(item.Save(), Result::ok);
    };
    CName former(newRecNum, featurePlain), present(newRecNum, featurePlain);
    for (CName* agency : {&former, &present}) {
        agency->SetType(NAME_VENDOR);
        agency->SetName(agency == &former ? "Former" : "Present");
        ASSERT_EQ(agency->Save(), Result::ok);
    }
    payTo(SPECIAL_PAY_MEDICARE_COMPANY, former);
    // Both Medicare items share a template, so paying one to another agency changes the other as
    // well. The company's item was given the former agency and now has the present one.
    payTo(SPECIAL_PAY_MEDICARE_EMPLOYEE, present);
    EXPECT_EQ(Special(SPECIAL_PAY_MEDICARE_COMPANY).GetTaxAuthority(), present);
    // Nothing may still point to the former agency, not even the item that it was set through.
    EXPECT_TRUE(former.DeleteElement());
    EXPECT_FALSE(present.DeleteElement());
}

TEST_F(PayItemRulesTest, TheTemplateGetsTheNumberAtTheSecondTry) {
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem item = Special(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    item.SetStateID("12-345");
    {
        // Both ways of writing fail here, and neither may count the number as delivered. The next
        // attempt has to pass it on to the template although it isn't set again.
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(item.Save()));
        EXPECT_FALSE(item.WriteToDisk());
    }
    EXPECT_TRUE(item.WriteToDisk());
    Reopen();
    EXPECT_STREQ(Special(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT).GetStateID(), "12-345");
}

TEST_F(PayItemRulesTest, AnItemKeepsItsNewNumberOverARollback) {
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem item = Special(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    {
        // Never committed, so the end of the block rolls back a save that had reported success.
        const DBMgr::DMTransactionHelper larger;
        item.SetStateID("12-345");
        ASSERT_EQ(item.Save(), Result::ok);
        // A change made after that save, still within the transaction, so the item has both a
        // number that was saved and a name that was not.
        EXPECT_EQ(item.SetName("FUTA"), Result::ok);
    }
    // The item can't rely on the earlier success: it has to write the number to the template
    // again.
    ASSERT_EQ(item.Save(), Result::ok);
    Reopen();
    EXPECT_STREQ(Special(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT).GetStateID(), "12-345");
}

TEST_F(PayItemRulesTest, AFailedSaveLeavesNoNumberAtTheServiceTwice) {
    // The service has to run, or the items would get no numbers from it.
    EXPECT_OK(PayrollService::SetState(PayrollService::assisted, PayrollService::running));
    CCPayItem tips(newRecNum, featurePlain);
    tips.SetName("Tips");
    tips.Initialize(initAddition);
    tips.FixDiskRecord();
    {
        const FailingCommits failing;
        // The item may have been given a number before the commit failed. As nothing was stored,
        // that number is free again.
        EXPECT_TRUE(Result::Failed(tips.Save()));
    }
    // Saved between the two attempts, so it can take the very number that the failed save had
    // meant to use.
    const CCPayItem other(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    ASSERT_EQ(tips.Save(), Result::ok);
    EXPECT_NE(tips.GetPayrollServiceID(), 0);
    // The second save must not insist on the earlier number, or two items would share one.
    EXPECT_NE(tips.GetPayrollServiceID(), other.GetPayrollServiceID());
}

TEST_F(PayItemRulesTest, ANewItemKeepsNoNumberThatAnotherElementTookBeforeARollback) {
    EXPECT_OK(PayrollService::SetState(PayrollService::assisted, PayrollService::running));
    CCPayItem mine(newRecNum, featurePlain);
    mine.SetName("Tips");
    mine.Initialize(initAddition);
    mine.FixDiskRecord();
    {
        // Everything in this block is undone at its end, including the number that the item gets
        // here.
        const DBMgr::DMTransactionHelper larger;
        ASSERT_TRUE(mine.WriteToDisk());
        // A second object for the same record saves it, so the number isn't given by the object
        // that the test goes on with. The save after it has to meet a number that is already
        // there.
        ASSERT_EQ(CCPayItem(mine.GetRecNum(), featurePlain).Save(), Result::ok);
        ASSERT_EQ(mine.Save(), Result::ok);
    }
    const CCPayItem other(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    // The number from the block may now belong to the other item, so this save has to find a new
    // one.
    ASSERT_EQ(mine.Save(), Result::ok);
    EXPECT_NE(mine.GetPayrollServiceID(), 0);
    EXPECT_NE(mine.GetPayrollServiceID(), other.GetPayrollServiceID());
}

TEST_F(PayItemRulesTest, AnItemThatTheServiceCantBeToldOfStaysActive) {
    // Added before the service starts, so it is hiding the item that has to be reported.
    CCPayItem tips(AddItem("Tips", PAYITEM_ADDITION), featurePlain);
    EXPECT_OK(PayrollService::SetState(PayrollService::assisted, PayrollService::running));
    {
        const FailingCommits failing;
        EXPECT_EQ(tips.SetIsHidden(true), Result::fail);
        // A refused change must not stay in memory either: the object goes on showing the item as
        // active.
        EXPECT_FALSE(tips.GetIsHidden());
    }
    EXPECT_EQ(tips.SetIsHidden(true), Result::ok);
    // Once it works, the item is hidden and also marked as waiting to be sent.
    EXPECT_TRUE(tips.GetIsHidden() && tips.GetToSend());
}

TEST_F(PayItemRulesTest, AnItemThatAnotherModuleMakesIsCompleteAndExistsOnce) {
    const auto add = [](const char* name, OVPayrollItem_InitType kind) {
        CCPayItem item(newRecNum, featurePlain);
        item.SetName(name);
        // Unlike AddItem, this doesn't call FixDiskRecord, so saving has to fill in what is
        // missing, such as the accounts checked below.
        item.Initialize(kind);
        item.SetState(GetStateTypeFromString("CA"));
        return item.Save();
    };
    EXPECT_EQ(add("Wage", initHourly), Result::ok);
    EXPECT_EQ(add("State", initStateWithholding), Result::ok);
    // The name differs, but there can be only one withholding tax for a state.
    EXPECT_EQ(add("State again", initStateWithholding), PayItemResult::taxExists);
    Reopen();
    // The company starts without items, so the wage is record 1 and the state tax is record 2.
    EXPECT_TRUE(CCPayItem(1, featurePlain).GetExpenseAccount().IsValid());
    const CCPayItem tax(2, featurePlain);
    EXPECT_TRUE(tax.GetLiabilityAccount().IsValid());
    EXPECT_EQ(tax.GetW2Tracking(), 26);
}

TEST_F(PayItemRulesTest, ATaxKeepsTheRateOfEachQuarter) {
    const auto year = static_cast<short>(GetSystemDate().year);
    CCPayItem tax(newRecNum, featurePlain);
    std::int64_t unemployment = 12;
    ASSERT_EQ(tax.InitializeWithTaxId(unemployment), Result::ok);
    tax.SetName("Unemployment");
    // Rates that change during the year, once after the first quarter, and not at all. Each set
    // overwrites the one before for the same year, so a quarter that keeps an old rate would show.
    for (const auto& percents : {std::array{2, 2, 4, 5}, {2, 3, 3, 3}, {6, 6, 6, 6}}) {
        BalType given[4], stored[4];
        for (int quarter = 0; quarter < 4; ++quarter) {
            // One percent is 100,000 units, so 2 becomes 200,000.
            given[quarter] = BalType::FromUnits(percents[quarter] * 100000, BalType::percentage);
        }
        ASSERT_EQ(tax.SetQuarterlyTaxRates(year, given), Result::ok);
        ASSERT_EQ(tax.Save(), Result::ok);
        // Read through a new object, so the comparison is with what was stored.
        CCPayItem(tax.GetRecNum(), featurePlain).GetQuarterlyTaxRates(year, stored);
        // The second quarter tells the three sets apart, while the first one is 2 in two of them.
        EXPECT_TRUE(std::ranges::equal(given, stored)) << percents[1];
    }
}

TEST_F(PayItemRulesTest, VerifyingMendsTheNamesOfItems) {
    for (const char* name : {"Tips", "Gift"}) AddItem(name, PAYITEM_BONUS);
    // Written past the list, which lets in a name that equals "Tips" once its blanks are cut off.
    EXPECT_OK(Db().Execute("UPDATE payroll_items SET name = ' Tips ' WHERE name = 'Gift'"));
    Reopen();
    // Without mending, verifying just counts what is wrong. The count has to be zero after the run
    // that mends.
    EXPECT_GT(EdListVerify(GetPayItemListPtr(), false, nullptr), 0);
    EdListVerify(GetPayItemListPtr(), true, nullptr);
    Reopen();
    EXPECT_EQ(EdListVerify(GetPayItemListPtr(), false, nullptr), 0);
    // The blanks are gone, and the second of the two equal names has got a number.
    EXPECT_EQ(Names(GetPayItemListPtr()), "Tips Tips{2}");
}

// For each side of what the company pays to others there is a line.
void Pay(std::initializer_list<std::pair<int, bool>> itemsAndIsExpense) {
    // Rolls everything back unless Commit is reached, so a line that can't be written leaves no
    // half paycheck.
    DBMgr::DMTransactionHelper transaction;
    MasterType paycheck;
    paycheck.SetViewType(TVIEW_PAYCHECK);
    ASSERT_TRUE(paycheck.Write());
    for (const auto& [item, isExpense] : itemsAndIsExpense) {
        TargType line;
        line.SetMaster(paycheck);
        line.SetPayItem(CCPayItem(item, featurePlain));
        line.SetMajorPayItem(isExpense);
        ASSERT_TRUE(line.Write());
    }
    EXPECT_OK(transaction.Commit());
}

TEST_F(PayItemRulesTest, ALostItemComesBackAsWhatItWasUsedFor) {
    constexpr short lawOfEmployees = 59;
    const auto add = [](PayItemTypeType type) {
        return AddItem(std::to_string(type).c_str(), type);
    };
    const int salary = add(PAYITEM_SALARY), wage = add(PAYITEM_HOURLY_WAGE),
              gift = add(PAYITEM_ADDITION), dues = add(PAYITEM_DEDUCTION),
              health = add(PAYITEM_COMPANY_CONTRIBUTION), fund = add(PAYITEM_OTHER_TAX),
              pension = AddItem("Pension", PAYITEM_COMPANY_CONTRIBUTION);
    AddEmployeeWith(dues);
    // The employee's entries alone don't tell the addition from the contribution, as both are
    // 5.00. Earnings, local items and the salary are kept apart from them and say more about their
    // items.
    EXPECT_OK(ChangeEmployees([=](EmpType& payroll) {
        payroll.customItems.push_back({gift, Cents(500), {}});
        payroll.customItems.push_back({health, Cents(500), {}});
        payroll.earnings = {{wage, Cents(2500), {}}, {salary, Cents(5'200'000), {}}};
        payroll.localItems.push_back({.payItem = fund, .locality = lawOfEmployees});
        payroll.salary = Cents(5'200'000);
    }));
    // An expense line alone speaks for a wage or an addition, a line that is no expense for a
    // deduction, and one of each for a contribution. The pension occurs only here, while the
    // salary and the fund occur only with the employee.
    Pay({{wage, true},
         {gift, true},
         {dues, false},
         {health, true},
         {health, false},
         {pension, true},
         {pension, false}});
    // Every item is lost, but the employee and the paycheck still refer to their record numbers.
    EXPECT_OK(Db().Execute("DELETE FROM payroll_items"));
    Reopen();
    EdListVerify(GetPayItemListPtr(), true);
    EXPECT_EQ(EdListVerify(GetPayItemListPtr(), false), 0);
    // Each item has to come back under its old number, or those references would lead to something
    // else.
    for (const auto& [item, type] : {std::pair{salary, PAYITEM_SALARY},
                                     {wage, PAYITEM_HOURLY_WAGE},
                                     {gift, PAYITEM_ADDITION},
                                     {dues, PAYITEM_DEDUCTION},
                                     {health, PAYITEM_COMPANY_CONTRIBUTION},
                                     {fund, PAYITEM_OTHER_TAX},
                                     {pension, PAYITEM_COMPANY_CONTRIBUTION}}) {
        EXPECT_EQ(CCPayItem(item, featurePlain).GetPayItemType(), type);
    }
    EXPECT_EQ(CCPayItem(wage, featurePlain).GetW2Tracking(), W2_COMPENSATION);
    // The locality is recovered from the employee's local item, the one place where it was still
    // written down.
    EXPECT_EQ(CCPayItem(fund, featurePlain).GetLocality(), lawOfEmployees);
    EXPECT_TRUE(CCPayItem(fund, featurePlain).GetIsEmployeeRec());
}

TEST_F(PayItemRulesTest, CodeMakesNoTaxAnotherOneThatIsThereOrWhileItIsUsed) {
    const auto add = [](const char* name, const char* state) {
        CCPayItem tax(newRecNum, featurePlain);
        EXPECT_EQ(tax.Initialize(initStateWithholding), Result::ok);
        EXPECT_TRUE(AllTaken({tax.SetName(name), tax.SetState(GetStateTypeFromString(state))}));
        EXPECT_EQ(tax.Save(), Result::ok);
        return tax.GetRecNum();
    };
    const int west = add("West", "CA");
    add("East", "NJ");
    const auto moveTo = [&](const char* state) {
        CCPayItem tax(west, featurePlain);
        EXPECT_EQ(tax.SetState(GetStateTypeFromString(state)), Result::ok);
        return tax.Save();
    };
    // New Jersey already has the tax made above as "East", so the move is refused.
    EXPECT_EQ(moveTo("NJ"), PayItemResult::taxExists);
    // Remembered before the move, as a change of state must not reset what the tax is tracked as.
    const W2TrackingTypeType tracking = CCPayItem(west, featurePlain).GetW2Tracking();
    EXPECT_NE(tracking, W2_NONE);
    EXPECT_EQ(moveTo("OR"), Result::ok);
    EXPECT_EQ(CCPayItem(west, featurePlain).GetW2Tracking(), tracking);
    Pay({{west, false}});
    // California is free again, so this refusal comes from the paycheck line and not from a second
    // tax.
    EXPECT_EQ(moveTo("CA"), Result::fail);
    EXPECT_NE(CCPayItem::LastFailure().find("in use"), std::string::npos);
    // Setting the state that the tax already has is no change, so it is allowed even while the tax
    // is in use.
    EXPECT_EQ(moveTo("OR"), Result::ok);
}

TEST_F(PayItemRulesTest, PeopleSayWhatALostItemWasByMergingIt) {
    const int lost = AddItem("Medicare", PAYITEM_DEDUCTION),
              used = AddItem("Dues", PAYITEM_DEDUCTION), bonus = AddItem("Bonus", PAYITEM_BONUS),
              loan = AddItem("Loan", PAYITEM_DEDUCTION);
    CCPayItem fund(AddItem("Fund", PAYITEM_OTHER_TAX), featurePlain);
    fund.SetIsEmployeeRec(true);
    ASSERT_TRUE(fund.WriteToDisk());
    AddEmployeeWith(used);
    // One paycheck with both items, which is why they can't be merged into each other below.
    Pay({{lost, false}, {fund.GetRecNum(), false}});
    EXPECT_OK(Db().Execute("DELETE FROM payroll_items WHERE name IN ('Medicare', 'Dues')"));
    Reopen();
    // Brings the two deleted items back under their old numbers, so that there is something to
    // merge.
    EdListVerify(GetPayItemListPtr(), true);
    EXPECT_EQ(EdListVerify(GetPayItemListPtr(), false), 0);
    const auto merge = [&](int from, int to) {
        CCPayItem item(from, featurePlain), target(to, featurePlain);
        person.clicks = {"&Yes"};
        return EdListDoMerge(item.GetList(), 0, &item, &target, mergeSameName);
    };
    EXPECT_TRUE(Result::Failed(merge(used, bonus))) << "Employees have deductions elsewhere.";
    // This item is only with the employee and not on the paycheck, so the fund doesn't occur twice
    // anywhere.
    EXPECT_EQ(merge(used, fund.GetRecNum()), Result::ok) << "A deduction can become a local tax.";
    EXPECT_TRUE(Result::Failed(merge(lost, fund.GetRecNum()))) << "A paycheck would have it twice.";
    EXPECT_EQ(merge(lost, loan), Result::ok) << CCPayItem::LastFailure();
    // The paycheck's line has moved along with the merge.
    EXPECT_EQ(CCPayItem(loan, featurePlain).CountTargetsWithThisPayItem(), 1);
}

TEST_F(PayItemRulesTest, AnImpossibleFlagOfADamagedFileCountsAsSet) {
    const int tips = AddItem("Tips", PAYITEM_BONUS);
    // Numbers that a flag can't have, written past the list.
    EXPECT_OK(Db().Execute("UPDATE payroll_items SET futa_credit = 6, based_on_quantity = 2"));
    Reopen();
    const CCPayItem item(tips, featurePlain);
    // The first round asks before the record has been read as a whole, the second one after
    // ReadFromDisk. Both ways have to turn 6 and 2 into a plain true.
    for (const bool isRead : {false, true}) {
        EXPECT_EQ(item.HasDiskData(), isRead);
        EXPECT_EQ(item.GetFUTA_Credit(), true);
        EXPECT_EQ(item.GetBasedOnQuantity(), true);
        EXPECT_TRUE(item.ReadFromDisk());
    }
}

TEST_F(PayItemRulesTest, ThePayrollsOwnMenuOffersToEditAnItem) {
    CCPayItem item(AddItem("Tips", PAYITEM_ADDITION), featurePlain);
    // Built from the menu of the item type itself. The state below points to it, so the result can
    // be read from this object after the call.
    MenuInfo menu(CCPayItem::info.menu, GetOVWinInstance(), false, true);
    SetMenuStateTag state{.m_menu = &menu, .m_menuId = 153};
    item.SetPopMenuState(&state, 0);
    EXPECT_TRUE(menu.Find(menuEdit)->enabled);
}

TEST_F(PayItemRulesTest, TaxabilityThatCannotBeWrittenIsAFailure) {
    EXPECT_OK(SetStartupPayItem(true));
    const CCPayItem tips(AddItem("Tips", PAYITEM_ADDITION), featurePlain);
    CNonGrossTaxabilityList taxes;
    taxes.Load(&tips, sortByList);
    // Fills the list in memory. The item itself is not affected until Save.
    taxes.Init(true, true, W2_COMPENSATION);
    {
        const FailingCommits failing;
        EXPECT_EQ(taxes.Save(tips), Result::fail);
    }
    // The failed save left no taxes behind with the stored item.
    EXPECT_FALSE(CCPayItem(tips.GetRecNum(), featurePlain).AffectsTaxes());
    // The list still has its contents after the failure and can be saved again as it is.
    EXPECT_EQ(taxes.Save(tips), Result::ok);
    EXPECT_EQ(CCPayItem(tips.GetRecNum(), featurePlain).GetAffectedTaxes().size(), 7u);
}

TEST_F(PayItemRulesTest, TheServiceLearnsOfADeletedItemThatItHasBeenSent) {
    EXPECT_OK(PayrollService::SetState(PayrollService::assisted, PayrollService::running));
    CCPayItem sent(AddItem("Sent", PAYITEM_ADDITION), featurePlain),
        unsent(AddItem("Unsent", PAYITEM_ADDITION), featurePlain);
    // Kept for later, as it is the number by which the service must be told once the item is gone.
    const int number = sent.GetPayrollServiceID();
    EXPECT_TRUE(number > 0 && sent.GetToSend());
    // Only the first item counts as sent. The other one was added after it.
    EXPECT_OK(PayrollService::SetLastItemSent(number));
    EXPECT_TRUE(sent.DeleteElement() && unsent.DeleteElement());
    std::vector<int> deleted;
    EXPECT_OK(PayrollService::GetPending(PayrollService::deletedPayItem, deleted));
    // The service never heard of the second item, so its deletion isn't reported.
    EXPECT_EQ(deleted, std::vector{number});
}

TEST_F(PayItemRulesTest, ANewEndOfThePolicyEndsTheAlertOfTheOldOne) {
    // Plays both the service and its single alert: GetAlert returns the object itself, so a change
    // of state on any alert is counted here.
    struct Alerts final : AlertsService, Alert {
        std::string asked;
        int addressedOnes = 0;
        // Keeps the key that was asked for and then answers 1, the value after the comma.
        int GetNumber(const std::string& key) override { return (asked = key, 1); }
        Alert* GetAlert(int) override { return this; }
        void SetState(State) override { ++addressedOnes; }
    } alerts;
    const DateType32 first{1, 2, 2030}, second{1, 2, 2031};
    // Set before the service is installed, so that this first date isn't counted.
    EXPECT_EQ(CCPayItem::SetPolicyExpiryDate(first), Result::ok);
    AlertsService::Installed() = &alerts;
    // The second round sets the date that is already there and must not end another alert, so the
    // count stays at 1.
    for (int round = 0; round < 2; ++round) CCPayItem::SetPolicyExpiryDate(second);
    // The object lives on the stack, so the pointer to it is taken back before the test ends.
    AlertsService::Installed() = nullptr;
    EXPECT_EQ(alerts.addressedOnes, 1);
    // The key has to contain the old date, as it is the old date's alert that ends.
    EXPECT_TRUE(alerts.asked.ends_with(DateToString(first)));
    Reopen();
    EXPECT_EQ(CCPayItem::GetPolicyExpiryDate(), second);
}

TEST_F(PayItemRulesTest, RecordsOfOlderFilesAreBroughtUpToDate) {
    int recNum = 0;
    for (const int version : {10, 60, 95, 400}) {
        SCOPED_TRACE(version);
        const std::string name = "Tips " + std::to_string(version);
        StoredPayItem old;
        StoreText(old.item.name, name.c_str());
        old.item.type = PAYITEM_ADDITION;
        old.item.limit = Cents(700);
        old.flags = 1u << 13;
        old.calculation = 3;
        old.item.basedOnQuantity = old.item.hadNonAnnualLimit = true;
        // Must outlive the call of StoreOld, which gets a bare pointer to its elements.
        const std::vector<OVDataDict> layout = GetOldPayItemLayout(version);
        // The record of the previous version goes first, and the next one gets a new number.
        EXPECT_OK(Db().Execute("DELETE FROM payroll_items"));
        SetVersion(version);
        StoreOld(EL_PAYITEM, ++recNum, DataListInfo(layout.data(), sizeof old), old);
        Reopen();
        const CCPayItem item(recNum, featurePlain);
        EXPECT_EQ(item.GetName(), name);
        EXPECT_EQ(item.GetLimit(), Cents(700));
        EXPECT_TRUE(item.GetBasedOnQuantity());
        // The flag is set in all four records but only counts from version 69 on: it is lost for
        // 10 and 60 and kept for 95 and 400.
        EXPECT_EQ(item.IsNonAnnualLimit(), version >= 69);
    }
}

}  // namespace

TEST_F(PayItemRulesTest, AnAccountThatWasMadeForAnItemIsMadeAgainAfterARollback) {
    // One round writes the item by WriteToDisk, the other by Save, as both have to make the
    // account again.
    for (const bool isSaved : {false, true}) {
        CCPayItem item(AddItem(isSaved ? "Dues" : "Fees", PAYITEM_ADDITION), featurePlain);
        CAccnt former(SPECIAL_PAYROLL_LIABILITIES, specialFind, false, featurePlain);
        // Removes the liability account if there is one, so that the item has to make its own
        // within the transaction below.
        EXPECT_TRUE(former.IsNotValid() || former.DeleteElement());
        {
            // Not committed: the account made in this block is gone at its end, while the item in
            // memory may still refer to it.
            const DBMgr::DMTransactionHelper rolledBack;
            item.SetPayItemType(PAYITEM_DEDUCTION);
            item.FixDiskRecord();
        }
        // A new account of another kind can get the record number that the rollback freed. The
        // item must not take this bank account for its liability account.
        CAccnt next(newRecNum, featurePlain);
        next.SetName(isSaved ? "Bank" : "Cash");
        next.SetType(ACCNT_BANK);
        ASSERT_EQ(next.Save(), Result::ok);
        EXPECT_TRUE(isSaved ? item.Save() == Result::ok : item.WriteToDisk());
        EXPECT_STREQ(item.GetLiabilityAccount().GetName(), "Payroll Liabilities");
        // Lets go of the liability account, which the next round deletes at its start.
        EXPECT_TRUE(item.DeleteElement());
    }
}

TEST_F(PayItemRulesTest, AVendorWhoseItemIsGoneIsOnlyHeldByItsTemplate) {
    CName agency(newRecNum, featurePlain);
    agency.SetType(NAME_VENDOR);
    agency.SetName("Agency");
    ASSERT_EQ(agency.Save(), Result::ok);
    CCPayItem dues(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    dues.SetTaxAuthority(agency);
    EXPECT_EQ(dues.SetupPaymentTemplate(), Result::ok);
    ASSERT_EQ(dues.Save(), Result::ok);
    EXPECT_TRUE(agency.InUse(false));
    // Fetched while the item still exists, as it is needed after the item has been deleted.
    CPaymentTemplate paidBy = dues.GetPaymentTemplate();
    ASSERT_TRUE(dues.DeleteElement());
    // No item uses the vendor any more, but it still can't be deleted: the template holds it, and
    // the message names that template.
    EXPECT_FALSE(agency.InUse(false));
    EXPECT_FALSE(agency.DeleteElement());
    EXPECT_NE(CName::LastFailure().find("\"Dues\""), std::string::npos) << CName::LastFailure();
    // With the template gone nothing holds the vendor, and it can be deleted.
    EXPECT_TRUE(paidBy.DeleteElement());
    EXPECT_TRUE(agency.DeleteElement());
}

TEST_F(PayItemRulesTest, ACopyHasNoNumberAtThePayrollServiceYet) {
    CCPayItem dues(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    // Set by hand, so the test needs no running service.
    dues.SetPayrollServiceID(7);
    ASSERT_EQ(dues.Save(), Result::ok);
    CCPayItem copy(newRecNum, featurePlain);
    EXPECT_EQ(copy.DuplicateItself(dues), Result::ok);
    // A number belongs to one item, so the copy starts with 0, which means none, and the original
    // keeps its 7.
    EXPECT_EQ(copy.GetPayrollServiceID(), 0);
    EXPECT_EQ(dues.GetPayrollServiceID(), 7);
}
