#include "platform/toolbench/list_orders.h"

#include "platform/rollbook/element.h"
#include "platform/toolbench/name_order.h"

namespace {

int CompareNames(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    if (a->GetDeleted() != b->GetDeleted()) return a->GetDeleted() ? 1 : -1;
    return StrCompare(a->GetName(), b->GetName());
}

}  // namespace

int ShipCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    return CompareNames(a, b);
}
int PayMethCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    return CompareNames(a, b);
}
int PayMethViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    return CompareNames(a, b);
}
