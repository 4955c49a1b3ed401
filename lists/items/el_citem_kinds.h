// What differs from one type of item to the next. The rules ask this table for a trait instead of
// naming the types that have it.
#pragma once

#include <cstdint>
#include <iterator>

#include "platform/entrymill/item_types.h"

namespace ItemKind {

enum Trait : std::uint32_t {
    nests = 1 << 0,          // can be part of another item of its type
    nestsInImport = 1 << 1,  // may be given a parent while a remote switch says so
    stock = 1 << 2,          // has a quantity and a value on hand
    price = 1 << 3,          // or a rate
    account = 1 << 4,        // that its amounts are posted to
    needsAccount = 1 << 5,   // where the company requires accounts, whether it is bought or not
    bought = 1 << 6,         // may have a cost, a vendor and a unit
    markup = 1 << 7,
    taxCode = 1 << 8,
    customFields = 1 << 9,
    lines = 1 << 10,      // members or components
    counted = 1 << 11,    // may have a quantity as the member of a group
    component = 1 << 12,  // can go into an assembly; and another type can be changed to it
    changes = 1 << 13,    // can be changed to another type once it is saved
    plain = 1 << 14,      // differs from the other plain ones in little but its name
};

inline constexpr std::uint32_t goods = price | account | bought | taxCode | customFields | counted;
inline constexpr std::uint32_t part = goods | nests | markup | component;

// clang-format off
inline constexpr std::uint32_t traits[] = {
    /* service        */ part | needsAccount | plain,
    /* inventory part */ part | stock | changes,
    /* assembly       */ part | stock | lines,
    /* non-inventory  */ part | needsAccount | plain | changes,
    /* fixed asset    */ goods,
    /* other charge   */ part | needsAccount | plain | changes,
    /* subtotal       */ nestsInImport,
    /* group          */ lines | customFields,
    /* discount       */ nests | price | account | needsAccount | taxCode | customFields,
    /* payment        */ nestsInImport | account | customFields,
    /* sales tax      */ nestsInImport | price | account,
    /* tax group      */ price | lines,
};
// clang-format on
static_assert(std::size(traits) == OvEnumerations::ITEM_SALES_TAX_GROUP + 1);

// What is no type of item has no traits.
constexpr bool Has(OvEnumerations::ItemTypeType type, Trait trait) {
    return type >= 0 && type < std::ssize(traits) && (traits[type] & trait) != 0;
}

}  // namespace ItemKind
