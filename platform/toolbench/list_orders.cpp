#include "platform/toolbench/list_orders.h"

#include "platform/rollbook/element.h"
#include "platform/toolbench/name_order.h"

int CompareByName(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    if (a->GetDeleted() != b->GetDeleted()) return a->GetDeleted() ? 1 : -1;
    return StrCompare(a->GetName(), b->GetName());
}

int CompareByTypeAndName(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    const int order = a->GetAbstractType() - b->GetAbstractType();
    return order == 0 || a->GetDeleted() != b->GetDeleted() ? CompareByName(a, b) : order;
}

namespace {

int Depth(const CAbstractEdListElement* element) {
    int depth = 0;
    while ((element = element->UseAbstractParent())) ++depth;
    return depth;
}

}  // namespace

int CompareInTree(const CAbstractEdListElement* a, const CAbstractEdListElement* b,
                  ListOrder* siblings) {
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

int CompareInTreeByName(const CAbstractEdListElement* a, const CAbstractEdListElement* b) {
    return CompareInTree(a, b, CompareByName);
}
