// What the conditions and the custom prices of a rule name is kept, and follows a merge.
#include "lists/jobs/job_type_list.h"
#include "lists/pricing/el_cpricerule.h"
#include "platform/rollbook/list_references.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

// Names elements of several lists in price rules, then checks that a named element cannot be
// deleted and that the rule follows when it becomes another one. The first test rewrites the
// references of conditions with ReplaceInLists, the second runs a whole Merge and looks at custom
// prices. Both load the rule again afterwards, to see what was stored. AddOne adds an element to a
// list and hands over a loaded object of it.
std::unique_ptr<Element> AddOne(EdListTypeType list) {
    return EdListInstantiateClass(EdListTypeToList(list), AddTo(list), featurePlain);
}

}  // namespace

TEST_F(ListTest, TheIdsOfAConditionAreOfTheListThatItIsAbout) {
    using namespace PriceCondition;
    const struct {
        Type type;
        Column column;
        EdListTypeType list;
    } cases[] = {
        {items, chosen, EL_ITEM},
        {items, preferredVendor, EL_NAME},
        {items, category, EL_CATEGORY},
        {customers, chosen, EL_NAME},
        {customers, kind, EL_CUSTOMER_TYPE},
        {site, chosen, EL_SITE},
        {salesRep, chosen, EL_SALES_REP},
        {jobType, chosen, EL_JOB_TYPE},
        {classOfLine, chosen, EL_CLASS},
    };
    for (const auto& c : cases) {
        // The index of the case. It works because `c` is a reference into the array; a copy would
        // have another address.
        SCOPED_TRACE(&c - cases);
        const auto merged = AddOne(c.list), survivor = AddOne(c.list);
        const int recNum = AddTo(EL_PRICE_RULE), id = merged->GetRecNum();
        CPriceRule rule(recNum, featurePlain);
        // An id may come before what it is of. That of a type of items is of no list.
        rule.SetEntityId(0, 0, id);
        rule.SetEntityColumnId(0, c.column);
        rule.SetEntityTypeId(0, c.type);
        rule.SetEntityTypeId(1, items);
        rule.SetEntityColumnId(1, kind);
        // The same number stands in a condition where it means no element of a list. The
        // replacement below must leave it alone.
        rule.SetEntityId(1, 0, id);
        ASSERT_EQ(rule.Save(), Result::ok);
        EXPECT_FALSE(merged->DeleteElement());
        EXPECT_FALSE(IsNamedInLists(*survivor));

        ASSERT_OK(ReplaceInLists(*merged, *survivor));
        CPriceRule after(recNum, featurePlain);
        EXPECT_EQ(after.GetEntityId(0, 0), survivor->GetRecNum());
        EXPECT_EQ(after.GetEntityId(1, 0), id);
        EXPECT_FALSE(IsNamedInLists(*merged));

        // No element has the number 900, so the rule is refused.
        after.SetEntityId(0, 1, 900);
        EXPECT_EQ(after.Save(), ListResult::fail) << "there is no such element";
    }
}

TEST_F(ListTest, ARuleKeepsOnePriceForTwoItemsThatBecomeOne) {
    const auto merged = AddOne(EL_ITEM), survivor = AddOne(EL_ITEM);
    const auto price = [](int whole) { return BalCreate(BalType::positive, whole, 0); };
    const int ofBoth = AddTo(EL_PRICE_RULE), ofOne = AddTo(EL_PRICE_RULE);
    for (const int recNum : {ofBoth, ofOne}) {
        CPriceRule rule(recNum, featurePlain);
        rule.SetPerItemRecNum(0, merged->GetRecNum());
        rule.SetPerItemCustomPrice(0, price(5));
        // One rule names both items, with the prices 5 and 7, the other only the one that goes
        // away, with 5. After the merge the first keeps the survivor's own 7 in a single row, and
        // the second passes its 5 on to the survivor.
        if (recNum == ofBoth) {
            rule.SetPerItemRecNum(1, survivor->GetRecNum());
            rule.SetPerItemCustomPrice(1, price(7));
        }
        ASSERT_EQ(rule.Save(), Result::ok);
    }
    ASSERT_TRUE(merged->Merge(*survivor)) << Element::LastFailure();
    for (const int recNum : {ofBoth, ofOne}) {
        const CPriceRule rule(recNum, featurePlain);
        EXPECT_EQ(rule.GetPerItemCount(), 1);
        EXPECT_EQ(rule.GetPerItemRecNum(0), survivor->GetRecNum());
        EXPECT_EQ(rule.GetPerItemCustomPrice(0), price(recNum == ofBoth ? 7 : 5));
    }
}
