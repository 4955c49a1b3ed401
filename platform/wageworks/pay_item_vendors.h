// The vendors to which payroll items are paid. An item names its agency, and so does its payment
// template.
#pragma once

#include "platform/rollbook/element.h"
#include "platform/rollbook/list_references.h"

// True as well when the file can't be read.
inline bool IsNamedIn(OvEnumerations::EdListTypeType list, const CAbstractEdListElement& vendor) {
    std::vector<int> naming;
    return GetNaming(*EdListTypeToList(list), vendor, naming).Failed() || !naming.empty();
}

// The template of an item that is gone has its vendor still.
inline bool VendorNameUsedInPayItem(const CAbstractEdListElement& vendor) {
    return IsNamedIn(OvEnumerations::EL_PAYITEM, vendor);
}

// Whatever else names the merged vendor in a list goes along.
inline Util::Status ChangeVendorNameInPayItem(const CAbstractEdListElement& merged,
                                              const CAbstractEdListElement& survivor) {
    const bool isUsed =
        VendorNameUsedInPayItem(merged) || IsNamedIn(OvEnumerations::EL_PAYMENT_TEMPLATE, merged);
    return isUsed ? ReplaceInLists(merged, survivor) : Util::Status();
}
