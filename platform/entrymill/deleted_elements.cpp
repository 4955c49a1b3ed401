#include "platform/entrymill/deleted_elements.h"

#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

bool IsDeleted(const ElementRef& element) {
    EdListTag* list = element.IsValid() ? EdListTypeToList(element.GetEdListType()) : nullptr;
    if (!list) return false;
    // A list that can't be read dooms the transaction.
    EdListRefreshList(list).LogFailure();
    const EdListItemHdrTag* header = EdListGetElementHeader(list, element.GetRecNum());
    return header && header->GetDeleted();
}

Util::Status CheckUnused(const std::vector<ElementRef>& deleted) {
    for (const ElementRef& each : deleted) {
        EdListTag* list = EdListTypeToList(each.GetEdListType());
        const auto element = EdListInstantiateClass(list, each.GetRecNum(), featurePlain);
        if (element && element->InUse(false))
            return Refuse(Refusal::namesDeleted, element->GetName(), list);
    }
    return {};
}
