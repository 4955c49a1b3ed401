/*
 * Decides whether an item's type belongs to what a form, field or report asks for. Both functions
 * switch on the wanted value and compare the type with it. DoItemTypesMatch tests ranges of the
 * enum's numbers, so a type's position decides which groups it falls into, and renumbering changes
 * the answers. ItemTypeEqualsItemCrit names the types one by one and doesn't depend on their
 * order.
 */
#include "platform/entrymill/item_types.h"

#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

bool DoItemTypesMatch(ItemTypeType type, ItemTypeType wanted) {
    switch (wanted) {
        case ITEM_ANY_GOODS:
            // Takes in 0 to 5, and so fixed assets (4) too, but not subtotals (6).
            return type <= ITEM_OTHER_CHARGE;
        case ITEM_ANY_ON_PURCHASES:
            return type <= ITEM_GROUP ||
                   (type == ITEM_SALES_TAX && SeedbankCachedValues::UsingExtendedTaxModel());
        case ITEM_ANY_BUT_TAX_GROUP:
            return type < ITEM_SALES_TAX_GROUP;
        case ITEM_ANY:
            return true;
        case ITEM_ANY_SALES_TAX:
            return type == ITEM_SALES_TAX || type == ITEM_SALES_TAX_GROUP;
        case ITEM_ANY_BUT_SALES_TAX:
            return type < ITEM_SALES_TAX;
        case ITEM_ANY_WORK:
            return type == ITEM_SERVICE || type == ITEM_OTHER_CHARGE;
        case ITEM_ANY_ON_TAXED_PURCHASES:
            return type <= ITEM_GROUP || type == ITEM_SALES_TAX;
        // Here wanted is a single type and no group.
        default:
            return type == wanted;
    }
}

bool ItemTypeEqualsItemCrit(ItemTypeType type, ItemCritType criterion) {
    // True if the type equals at least one of those given; the fold joins the comparisons with ||.
    const auto is = [=](auto... types) { return ((type == types) || ...); };
    // clang-format off
    switch (criterion) {
        case ITEM_CRIT_SERVICES:         return is(ITEM_SERVICE);
        case ITEM_CRIT_INVENTORY:        return is(ITEM_INVENTORY);
        case ITEM_CRIT_NON_INVENTORY:    return is(ITEM_NON_INVENTORY);
        case ITEM_CRIT_OTHER_CHARGES:    return is(ITEM_OTHER_CHARGE);
        case ITEM_CRIT_DISCOUNTS:        return is(ITEM_DISCOUNT);
        // Fixed assets, subtotals, groups, payments and taxes are not among these.
        case ITEM_CRIT_SALES:            return is(ITEM_SERVICE, ITEM_INVENTORY, ITEM_ASSEMBLY,
                                                   ITEM_NON_INVENTORY, ITEM_OTHER_CHARGE, ITEM_DISCOUNT);
        case ITEM_CRIT_SALES_TAXES:      return is(ITEM_SALES_TAX, ITEM_SALES_TAX_GROUP);
        case ITEM_CRIT_PAYMENTS:         return is(ITEM_PAYMENT);
        case ITEM_CRIT_ASSEMBLIES:       return is(ITEM_ASSEMBLY);
        case ITEM_CRIT_FIXED_ASSETS:     return is(ITEM_FIXED_ASSET);
        case ITEM_CRIT_STOCK:            return is(ITEM_INVENTORY, ITEM_ASSEMBLY);
        case ITEM_CRIT_BUT_FIXED_ASSETS: return !is(ITEM_FIXED_ASSET);
        case ITEM_CRIT_ALL:              return true;
    }
    // clang-format on
    return false;
}
