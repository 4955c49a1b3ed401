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
    // Groups of types, for what a view or a field offers.
    ITEM_ANY_GOODS = 13,         // up to other charges
    ITEM_ANY_ON_PURCHASES = 14,  // up to groups; with taxes on purchases also those
    ITEM_ANY_BUT_TAX_GROUP = 15,
    ITEM_ANY = 16,
    ITEM_ANY_SALES_TAX = 17,
    ITEM_ANY_BUT_SALES_TAX = 18,
    ITEM_ANY_WORK = 19,  // services and other charges
    ITEM_ANY_ON_TAXED_PURCHASES = 20,
};

// What a report can be limited to.
enum ItemCritType : std::int32_t {
    ITEM_CRIT_SERVICES = 0,
    ITEM_CRIT_INVENTORY = 1,
    ITEM_CRIT_NON_INVENTORY = 2,
    ITEM_CRIT_OTHER_CHARGES = 3,
    ITEM_CRIT_DISCOUNTS = 4,
    ITEM_CRIT_SALES = 5,  // all of those, and assemblies
    ITEM_CRIT_SALES_TAXES = 6,
    ITEM_CRIT_PAYMENTS = 7,
    ITEM_CRIT_ASSEMBLIES = 8,
    ITEM_CRIT_FIXED_ASSETS = 9,
    ITEM_CRIT_STOCK = 10,
    ITEM_CRIT_BUT_FIXED_ASSETS = 11,
    ITEM_CRIT_ALL = 12,
};

}  // namespace OvEnumerations

// Whether an item of the type is what somebody wants: a type, or a group of them.
bool DoItemTypesMatch(OvEnumerations::ItemTypeType type, OvEnumerations::ItemTypeType wanted);
bool ItemTypeEqualsItemCrit(OvEnumerations::ItemTypeType type,
                            OvEnumerations::ItemCritType criterion);
