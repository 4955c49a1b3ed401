// What the payroll item list answers to reports and to the engine, and its transactions' lines.
#include "lists/accounts/el_caccnt.h"
#include "lists/payroll/el_pitem.h"
#include "lists/payroll/el_pitem_services.h"
#include "lists/payroll/taxability_lists.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/internal_locks.h"
#include "tests/payroll/payroll.h"

using namespace OvEnumerations;

namespace {

using PayItemListTest = PayrollTest;

TEST_F(PayItemListTest, TheDictionaryTellsWhatIsComputed) {
    // Makes the items that every payroll has. The Medicare item that is looked up by its law below
    // is one of them.
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem dues(AddItem("Dues", PAYITEM_DEDUCTION), featurePlain);
    dues.SetDefaultAmount(Cents(-1250));
    dues.SetLimitType(limitAnnual);
    ASSERT_TRUE(dues.WriteToDisk());
    CCPayItem overtime(AddItem("Overtime", PAYITEM_HOURLY_WAGE), featurePlain);
    // One whole and 12,500 hundred-thousandths, which the dictionary shows as 1.125.
    overtime.SetOTMultiplier(QntyCreate(BalType::positive, 1, 12'500));
    ASSERT_TRUE(overtime.WriteToDisk());
    const CCPayItem medicare = FindPayItemFromLaw(63);
    // The text of a field depends on the kind of item: field 5 is an amount for the deduction but
    // a percentage for the tax, and field 32 is "No" for the one and empty for the other.
    const struct {
        const CCPayItem& item;
        short field;
        const char* text;
    } cases[] = {
        {dues, 4, "Deduction"},
        {dues, 5, "-12.50"},
        {medicare, 5, "1%"},
        {dues, 32, "No"},
        {medicare, 32, ""},
        {medicare, 13, ""},
        {dues, 37, "Yes"},
        {overtime, 35, "1.125"},
        {dues, 35, "1"},
        {dues, 177, "0.00"},
        {medicare, 12, "Company Medicare"},
    };
    CElComponent* dictionary = ElDictGetComponent(GetPayItemListPtr());
    ASSERT_TRUE(dictionary);
    for (const auto& each : cases) {
        EXPECT_EQ(dictionary->GetText(each.field, each.item.GetRecNum()), each.text) << each.field;
    }
}

TEST_F(PayItemListTest, OfTwoFiltersTheNarrowerOneIsLeft) {
    // Items and criteria share one range of codes, each kind shifted by its own offset, so a
    // filter can be a single item as well as a group.
    const int tips = AddItem("Tips", PAYITEM_ADDITION) + firstPayItemRecord;
    const auto of = [](PayItemCritTypeType criterion) { return criterion + firstPayItemCrit; };
    // Zero stands for nothing left. A single item wins over a group that contains it, whichever of
    // the two comes first, and gives zero with a group that doesn't.
    const struct {
        int a, b, both;
    } cases[] = {
        {of(PAYCRIT_SALARIES), of(PAYCRIT_SALARIES), 0},
        {of(PAYCRIT_WITHHELD_TAXES), of(PAYCRIT_WITHHELD_TAXES), of(PAYCRIT_WITHHELD_TAXES)},
        {of(PAYCRIT_BONUSES), of(PAYCRIT_NET_PAY), of(PAYCRIT_BONUSES)},
        {of(PAYCRIT_EMPLOYEE_ITEMS), of(PAYCRIT_CONTRIBUTIONS), 0},
        {of(PAYCRIT_NET_PAY), tips, tips},
        {tips, of(PAYCRIT_NET_PAY), tips},
        {tips, of(PAYCRIT_STATE_TAXES), 0},
    };
    for (const auto& each : cases) {
        EdListCritTag a, b, both;
        a.code = each.a;
        b.code = each.b;
        // The return value has to agree with the code: false exactly where both is zero.
        EXPECT_EQ(EdListCritAnd(GetPayItemListPtr(), 0, &both, &a, &b), each.both != 0);
        EXPECT_EQ(both.code, each.both) << each.a << " and " << each.b;
    }
}

TEST_F(PayItemListTest, AMergeThatCannotMoveEveryLineMovesNone) {
    CCPayItem tips(AddItem("Tips", PAYITEM_ADDITION), featurePlain),
        gifts(AddItem("Gifts", PAYITEM_ADDITION), featurePlain);
    MasterType paycheck;
    paycheck.SetViewType(TVIEW_PAYCHECK);
    paycheck.SetDate(GetSystemDate());
    ASSERT_TRUE(paycheck.Write());
    TargType lines[2];
    for (TargType& line : lines) {
        line.SetPayItem(tips);
        line.SetAccnt(tips.GetExpenseAccount());
        line.SetMaster(paycheck);
        ASSERT_TRUE(line.Write());
    }
    const auto merge = [&] {
        // The answer is given anew for each attempt, as every merge here is to be confirmed.
        person.clicks = {"&Yes"};
        return !Result::Failed(EdListDoMerge(tips.GetList(), 0, &tips, &gifts, mergeSameName));
    };
    // Only the second line is refused, whether it is written by an insert or by an update. ABORT
    // takes back just the failing statement in SQLite, so a first line that has already moved
    // stays moved unless the merge itself rolls back.
    for (const std::string change : {"INSERT", "UPDATE"}) {
        EXPECT_OK(Db().Execute(
            "CREATE TRIGGER no_" + change + " BEFORE " + change +
            " ON transaction_lines WHEN new.rowid = " + std::to_string(lines[1].GetRecNum()) +
            " BEGIN SELECT RAISE(ABORT, 'faulty'); END"));
    }
    EXPECT_FALSE(merge());
    // Both lines still belong to the old item, not just the one that was refused.
    EXPECT_EQ(tips.CountTargetsWithThisPayItem(), 2);
    // Without the triggers the same merge succeeds, which shows that nothing else stood in its
    // way.
    EXPECT_OK(Db().Execute("DROP TRIGGER no_INSERT; DROP TRIGGER no_UPDATE"));
    EXPECT_TRUE(merge());
    EXPECT_EQ(gifts.CountTargetsWithThisPayItem(), 2);
}

TEST_F(PayItemListTest, TheTaxTablesPutRightWhatIsNotTheUsersToChoose) {
    EXPECT_OK(SetStartupPayItem(true));
    CCPayItem tips(AddItem("Tips", PAYITEM_ADDITION), featurePlain);
    tips.SetW2Tracking(W2_COMPENSATION);
    ASSERT_TRUE(tips.WriteToDisk());
    CNonGrossTaxabilityList taxes;
    ASSERT_EQ(taxes.Load(&tips, sortByList), Result::ok);
    // One tax in the list is not shown. The counts below go by the visible ones.
    EXPECT_EQ(taxes.GetNumItems(), taxes.GetNumVisibleItems() + 1);

    char name[32] = "", missing[512] = "", report[1024] = "";
    // ValidateItem names just the first tax that is missing, while Validate, called next, writes a
    // line for each of them.
    EXPECT_EQ(taxes.ValidateItem(name, sizeof name, tips), PayItemResult::taxIsMissing);
    EXPECT_STREQ(name, "Federal Unemployment");
    taxes.Validate(PAYITEM_ANY, PAYITEM_ANY, missing, nullptr, nullptr, nullptr, sizeof missing,
                   tips);
    EXPECT_EQ(std::ranges::count(missing, '\n'), taxes.GetNumVisibleItems());

    short count = 0;
    // True means that something was put right, and count tells how many taxes. A second call finds
    // nothing left to do and returns false.
    EXPECT_TRUE(taxes.Fix(W2_COMPENSATION, report, count, true));
    EXPECT_EQ(count, taxes.GetNumVisibleItems());
    EXPECT_TRUE(std::string(report).starts_with("Federal Unemployment,")) << report;
    EXPECT_FALSE(taxes.Fix(W2_COMPENSATION, report, count, true));
    EXPECT_EQ(taxes.ValidateItem(nullptr, 0, tips), Result::ok);
    // A tracking type that doesn't exist changes nothing, so the item still has its default taxes
    // afterwards.
    EXPECT_FALSE(taxes.Fix(W2TrackingTypeType{999}, report, count, true));
    EXPECT_TRUE(IsTaxabilitySetToDefault(tips, 0, true));
}

TEST_F(PayItemListTest, TheLocksOfAllItemsAreTakenUnlessAnotherUserHoldsOne) {
    EXPECT_OK(SetStartupPayItem(true));
    const CCPayItem tips(AddItem("Tips", PAYITEM_ADDITION), featurePlain);
    // The key of the one lock that both users compete for.
    const DBMgr::LockKey lockOfTips{DBMgr::LockKind::internal, EL_PAYITEM, tips.GetRecNum()};
    OtherUser ben(path);
    LockReturnInfoType info;
    {
        // The locks last as long as this list. The end of the block gives them back, or the other
        // user couldn't take one right after it.
        EdListInternalLockList locks;
        EXPECT_TRUE(AcquireAllPayrollInternalLocks(&locks, tips.GetExpenseAccount(), &info));
        EXPECT_FALSE(ben.locks->Acquire(lockOfTips, nullptr));
    }
    ASSERT_TRUE(ben.locks->Acquire(lockOfTips, nullptr));
    EdListInternalLockList locks;
    // One lock in other hands is enough to refuse the whole set, and info says why.
    EXPECT_FALSE(AcquireAllPayrollInternalLocks(&locks, tips.GetExpenseAccount(), &info));
    EXPECT_EQ(info.status, LockReturnInfoType::inUse);
}

}  // namespace
