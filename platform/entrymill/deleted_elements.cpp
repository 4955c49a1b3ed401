/*
 * Finds elements that have vanished from their lists since a transaction took them, and decides
 * whether the transaction may still be kept.
 */
#include "platform/entrymill/deleted_elements.h"

#include "platform/entrymill/transactions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

// The item that ends a group is exempt by its reserved record number. Lists without a cache can't
// be asked, so their elements count as present. The refresh must precede the lookup to show what
// other users have deleted.
bool IsGone(const ElementRef& element) {
    static const ElementRef endOfGroup(OvEnumerations::EL_ITEM, endOfGroupItem);
    EdListTag* list = element.IsValid() ? EdListTypeToList(element.GetEdListType()) : nullptr;
    if (!list || !list->GetCache() || element == endOfGroup) return false;
    // A list that can't be read dooms the transaction.
    EdListRefreshList(list).LogFailure();
    return !EdListHasElement(list, element.GetRecNum());
}

Util::Status CheckUnused(const std::vector<ElementRef>& gone) {
    for (const ElementRef& each : gone) {
        EdListTag* list = EdListTypeToList(each.GetEdListType());
        const EdListItemHdrTag* header = EdListGetElementHeader(list, each.GetRecNum());
        // Without a usable header there is no name to show, so the refusal gives the record
        // number, such as "#12". The first element refused ends the check.
        if (!header || header->change == 0) {
            const std::string number = "#" + std::to_string(each.GetRecNum());
            return Refuse(Refusal::namesDeleted, number.c_str(), list);
        }
        const auto element = EdListInstantiateClass(list, each.GetRecNum(), featurePlain);
        if (element && element->InUse(false))
            return Refuse(Refusal::namesDeleted, element->GetName(), list);
    }
    return {};
}
