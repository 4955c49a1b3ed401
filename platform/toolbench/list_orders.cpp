#include "platform/toolbench/list_orders.h"

#include "platform/rollbook/element.h"
#include "platform/toolbench/name_order.h"

namespace {

int CompareNames(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    if (a->GetDeleted() != b->GetDeleted()) return a->GetDeleted() ? 1 : -1;
    return StrCompare(a->GetName(), b->GetName());
}

int CompareTypes(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    const int order = a->GetAbstractType() - b->GetAbstractType();
    return order == 0 || a->GetDeleted() != b->GetDeleted() ? CompareNames(a, b) : order;
}

int Depth(const CAbstractEdListElement* element) {
    int depth = 0;
    while ((element = element->UseAbstractParent())) ++depth;
    return depth;
}

}  // namespace

int CompareInTree(const CAbstractEdListElement* a, const CAbstractEdListElement* b,
                  int (*siblings)(const CAbstractEdListElement*, const CAbstractEdListElement*)) {
    if (a->GetDeleted() != b->GetDeleted()) return a->GetDeleted() ? 1 : -1;
    const int depthA = Depth(a), depthB = Depth(b);
    for (int depth = depthA; depth > depthB; --depth) a = a->UseAbstractParent();
    for (int depth = depthB; depth > depthA; --depth) b = b->UseAbstractParent();
    if (*a == *b) return depthA - depthB;
    // The first ancestors that they don't share decide.
    for (;;) {
        const CAbstractEdListElement* parentA = a->UseAbstractParent();
        const CAbstractEdListElement* parentB = b->UseAbstractParent();
        if (!parentA || !parentB || *parentA == *parentB) break;
        a = parentA;
        b = parentB;
    }
    const int order = siblings(a, b);
    return order != 0 ? order : a->GetRecNum() - b->GetRecNum();
}

namespace {

int CompareInTree(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    return CompareInTree(a, b, CompareNames);
}

}  // namespace

#define LIST_ORDER(Name, order)                                                  \
    int Name(const CAbstractEdListElement* a, const CAbstractEdListElement* b) { \
        return order(a, b);                                                      \
    }

LIST_ORDER(ProjCompare, CompareNames)
LIST_ORDER(ProjViewCompare, CompareInTree)
LIST_ORDER(QualifiedProjCompare, CompareInTree)
LIST_ORDER(TermCompare, CompareNames)
LIST_ORDER(ShipCompare, CompareNames)
LIST_ORDER(PayMethCompare, CompareNames)
LIST_ORDER(PayMethViewCompare, CompareNames)
LIST_ORDER(MemoCompare, CompareNames)
LIST_ORDER(VehicleCompare, CompareNames)
LIST_ORDER(SalesRepCompare, CompareNames)
LIST_ORDER(SalesTaxCodeCompare, CompareNames)
LIST_ORDER(SalesTaxCodeViewCompare, CompareNames)
LIST_ORDER(MTransViewCompare, CompareNames)
LIST_ORDER(MTransCompare, CompareNames)
LIST_ORDER(QualifiedMTransCompare, CompareNames)
LIST_ORDER(PriceLevelCompare, CompareNames)
LIST_ORDER(PriceLevelNameCompare, CompareNames)
LIST_ORDER(NameCompare, CompareNames)
LIST_ORDER(NameNameCompare, CompareNames)
LIST_ORDER(QualifiedNameCompare, CompareNames)
LIST_ORDER(ItemCompare, CompareNames)
LIST_ORDER(ItemNameCompare, CompareNames)
LIST_ORDER(QualifiedItemCompare, CompareNames)
LIST_ORDER(CustomStyleNameCompare, CompareNames)
LIST_ORDER(CustomStyleCompare, CompareTypes)
LIST_ORDER(CurrencyCompare, CompareNames)
LIST_ORDER(ExchangeRateHistoryCompare, CompareNames)
LIST_ORDER(CTypeCompare, CompareNames)
LIST_ORDER(CTypeViewCompare, CompareInTree)
LIST_ORDER(QualifiedCTypeCompare, CompareInTree)
LIST_ORDER(VTypeCompare, CompareNames)
LIST_ORDER(VTypeViewCompare, CompareInTree)
LIST_ORDER(QualifiedVTypeCompare, CompareInTree)
