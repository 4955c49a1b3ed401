#include "frame/purge.h"

#include <string>

#include "platform/basekit/ops.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_call.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/bit_map.h"

namespace ListPurge {

bool NoteFirstUse(const CAbstractEdListElement& element, EdListPurgeTag* purge, const char* kind) {
    EdListTag* list = element.GetList();
    const int recNum = element.GetRecNum();
    // Neither a new element nor the end of a group has a header.
    const EdListItemHdrTag* header = EdListGetElementHeader(list, recNum);
    if (header && header->GetDeleted()) {
        Util::Ops::Log(Util::Ops::warning, std::string(kind) + " Edlist element " +
                                               std::to_string(recNum) + " already deleted");
        return false;
    }
    OVBitMapTag* used = purge[EdListListGetIDFromList(list)].used;
    if (!header || !used || GetBitN(used, recNum)) return false;
    SetBitN(used, recNum);
    return true;
}

bool MarkUsed(EdListPurgeTag* purge, const CAbstractEdListElement& named) {
    return named.IsNotValid() ||
           named.GetList()->Send(ELMSG_PURGE_MARK_USED, 0, &named, purge) != 0;
}

void DeleteUnused(EdListTag* list, const EdListPurgeTag& purge,
                  const std::function<bool(const CAbstractEdListElement&)>& mayGo) {
    const auto element = EdListInstantiateClass(list, 0, featureSingleUser);
    if (!purge.takesPart && !element->ContainAttributes()) return;
    for (short level = EdListItemHdrTag::subLevel; level >= 0; --level) {
        for (int recNum = 1; recNum <= list->GetFileCount(); ++recNum) {
            if (list->GetHeader(recNum)->GetSublevel() != level) continue;
            if (!EdListHasElement(list, recNum)) continue;
            if (EdListHasPurgeFailed()) return;
            element->SetRecNum(recNum);
            if (purge.takesPart && !GetBitN(purge.used, recNum) && mayGo(*element)) {
                EdListPurgeElement(*element);
            } else {
                element->ValidateAndCleanAttributes(1, true);
            }
            // What was deleted comes back with the whole transaction.
            if (!Percent(1)) return;
        }
    }
    EdListSaveIndex(list, true);
}

}  // namespace ListPurge
