// The vendors to which payroll items are paid. An item names its agency, and so does its payment
// template.
#pragma once

#include "platform/rollbook/element.h"
#include "platform/rollbook/list_references.h"

// True as well when the file can't be read.
inline bool VendorNameUsedInPayItem(const CAbstractEdListElement& vendor) {
    std::vector<int> naming;
    for (const int list : {OvEnumerations::EL_PAYITEM, OvEnumerations::EL_PAYMENT_TEMPLATE}) {
        if (GetNaming(*EdListTypeToList(list), vendor, naming).Failed()) return true;
    }
    return !naming.empty();
}

// Whatever else names the merged vendor in a list goes along.
inline Util::Status ChangeVendorNameInPayItem(const CAbstractEdListElement& merged,
                                              const CAbstractEdListElement& survivor) {
    return VendorNameUsedInPayItem(merged) ? ReplaceInLists(merged, survivor) : Util::Status();
}
