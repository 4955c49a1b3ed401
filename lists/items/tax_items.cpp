/*
 * Judges an item by its type, then by whether its price is a percentage, then by whether it is for
 * purchases or sales.
 */
#include "lists/items/tax_items.h"

ResultCode CheckTaxItem(const CItem& item, bool forPurchases) {
    if (item.GetType() != OvEnumerations::ITEM_SALES_TAX &&
        item.GetType() != OvEnumerations::ITEM_SALES_TAX_GROUP) {
        return TaxItemResult::notTaxItem;
    }
    if (!item.GetSalesPrice().IsPercentage()) return TaxItemResult::notPercentage;
    const auto isOfOtherKind = [&](const CItem& tax) {
        return (tax.GetIsUsedOnPurchTrans() != 0) != forPurchases;
    };
    bool refused = !item.GetIsGroup() && isOfOtherKind(item);
    // A group is judged by its members. Invalid ones are passed over, so a group of one purchase
    // tax and one invalid line passes for purchases.
    for (long member = 0; item.GetIsGroup() && member < item.GetSubCount(); ++member) {
        const CItem& tax = item.GetSubItem(member);
        refused = refused || (tax.IsValid() && isOfOtherKind(tax));
    }
    if (!refused) return Result::ok;
    return forPurchases ? TaxItemResult::notForPurchases : TaxItemResult::forPurchases;
}
