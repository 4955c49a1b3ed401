// Sums over an element and all that lies below it.
#pragma once

#include "platform/basekit/baltype.h"
#include "platform/rollbook/list_search.h"

template <class Element>
BalType TotalWithParts(const Element& whole, BalType (Element::*getAmount)() const) {
    BalType total = (whole.*getAmount)();
    AnyPart(whole, [&](const Element& part) {
        total = BalAdd(total, (part.*getAmount)());
        return false;
    });
    return total;
}
