// Which type of item or name an element is, for those who can't include its list's header.
#pragma once

#include "platform/rollbook/element_ref.h"
#include "platform/rollbook/list_search.h"

// 0, as of a service and of a customer, when there is no such element.
inline short GetTypeOf(const ElementRef& element) {
    EdListTag* list = element.IsValid() ? EdListTypeToList(element.GetEdListType()) : nullptr;
    if (!list) return 0;
    return EdListInstantiateClass(list, element.GetRecNum(), featurePlain)->GetAbstractType();
}
