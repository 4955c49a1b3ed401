/*
 * Recognizes lines of a sale by looking up the item each one names, and counts the taxes that
 * stand behind a sales tax group. Nothing is stored or changed, so the answers follow the items as
 * they are now.
 */
#include "lists/memorized/el_mtran_lines.h"

#include "lists/items/el_citem.h"
#include "platform/entrymill/transactions.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

namespace {

bool HasMember(const CItem& group, const ElementRef& item) {
    for (short member = 0; member < group.GetSubCount(); ++member)
        if (group.GetSubItem(member) == item) return true;
    return false;
}

}  // namespace

bool IsStockOrCost(const TargType& line) {
    const CItem item(line.GetItem().GetRecNum(), featurePlain);
    return item.IsValid() && item.IsInventoryOrAssembly() && line.GetUnitPrice().IsZero() &&
           line.GetQuantityHeuristic().IsZero();
}

bool IsSalesTax(const TargType& line) {
    const CItem item(line.GetItem().GetRecNum(), featurePlain);
    return item.IsValid() && DoItemTypesMatch(item.GetType(), ITEM_ANY_SALES_TAX);
}

// Counts up to the first line that is no single sales tax or, with several taxes, no member of the
// group. With the group at 4, members at 5 and 6 and another item at 7, `end` stops at 7 and the
// result is 2.
std::size_t CountMembersBehind(const std::vector<TargType>& lines, std::size_t line) {
    // Only there can a sale have other taxes behind them; else it has one, and what has left the
    // group since then was a part of that.
    const bool hasSeveral = SeedbankCachedValues::UsingExtendedTaxModel();
    const CItem whole(lines[line].GetItem().GetRecNum(), featurePlain);
    if (whole.GetType() != ITEM_SALES_TAX_GROUP) return 0;
    std::size_t end = line + 1;
    while (end < lines.size()) {
        const CItem tax(lines[end].GetItem().GetRecNum(), featurePlain);
        if (tax.IsNotValid() || tax.GetType() != ITEM_SALES_TAX) break;
        if (hasSeveral && !HasMember(whole, tax)) break;
        ++end;
    }
    return end - line - 1;
}
