// The types of items, as transactions and the item list know them.
#pragma once

#include <cstdint>

namespace OvEnumerations {

enum ItemTypeType : std::int32_t {
    ITEM_SERVICE = 0,
    ITEM_INVENTORY = 1,
    ITEM_ASSEMBLY = 2,
    ITEM_NON_INVENTORY = 3,
    ITEM_FIXED_ASSET = 4,
    ITEM_OTHER_CHARGE = 5,
    ITEM_SUBTOTAL = 6,
    ITEM_GROUP = 7,
    ITEM_DISCOUNT = 8,
    ITEM_PAYMENT = 9,
    ITEM_SALES_TAX = 10,
    ITEM_SALES_TAX_GROUP = 11,
    // No item has these. The first marks the line that ends a group on a form.
    ITEM_GROUP_END = 12,
    ITEM_ANY_SALES_TAX = 17,
};

}  // namespace OvEnumerations

// Whether an item of the type is what somebody wants.
constexpr bool DoItemTypesMatch(OvEnumerations::ItemTypeType type,
                                OvEnumerations::ItemTypeType wanted) {
    using namespace OvEnumerations;
    if (wanted != ITEM_ANY_SALES_TAX) return type == wanted;
    return type == ITEM_SALES_TAX || type == ITEM_SALES_TAX_GROUP;
}
