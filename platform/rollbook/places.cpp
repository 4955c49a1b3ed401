#include "platform/rollbook/places.h"

#include <algorithm>

#include "platform/basekit/ops.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"

namespace {

// How many levels of parts lie below the record, `most` when there are even more.
int CountLevelsBelow(const ListCache& cache, int recNum, int most) {
    int levels = 0;
    if (most <= 0) return levels;
    for (const int part : cache.GetChildren(recNum)) {
        levels = std::max(levels, 1 + CountLevelsBelow(cache, part, most - 1));
    }
    return levels;
}

}  // namespace

int EdListCountParents(EdListTag* list, int recNum, int deepest) {
    for (int parents = 0; parents <= deepest; ++parents) {
        const EdListItemHdrTag* header = EdListGetElementHeader(list, recNum);
        if (!header || header->change == 0) break;
        recNum = header->GetParent();
        if (recNum == 0) return parents;
    }
    return -1;
}

void EdListReportDamage(EdListTag* list) {
    if (list->GetFileCount() == 0) return;
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    if (!element) return;
    const short allowed = element->GetMaxSubLevel();
    int missing = 0;
    for (int recNum = 1, count = list->GetFileCount(); recNum <= count; ++recNum) {
        const EdListItemHdrTag* header = list->GetHeader(recNum);
        missing += header->change == 0;
        if (header->GetParent() == 0 || header->GetDeleted() || element->IsValid()) continue;
        // A list that the preferences have taken levels from keeps the parts that it has.
        const int deepest = std::max<int>(allowed, header->GetSublevel());
        if (!EdListHasElement(list, header->GetParent()) ||
            EdListCountParents(list, recNum, deepest) < 0) {
            element->SetRecNum(recNum);
        }
    }
    if (missing > 0) {
        Util::Ops::Log(Util::Ops::error, "The company file lacks " + std::to_string(missing) +
                                             " of the records in " + list->m_description.table +
                                             ".");
    }
    if (element->IsValid()) {
        new DelayedWarnMsg(
            Refuse(Refusal::placeIsDamaged, element->GetName(), list).GetMessage().c_str());
    }
}

bool CAbstractEdListElement::IsSubLevelTooDeep(short level) const {
    const int room = GetMaxSubLevel() - level;
    if (room < 0) return true;
    // Parts get no deeper below an element that doesn't.
    const ListCache* cache = m_list->GetCache();
    if (IsNew() || !cache || level <= m_list->GetHeader(m_recNum)->GetSublevel()) return false;
    return CountLevelsBelow(*cache, m_recNum, room + 1) > room;
}

ResultCode CAbstractEdListElement::CheckPlace(const CAbstractEdListElement* parent) const {
    if (!parent || parent->IsNotValid()) return Result::ok;
    if (parent->m_list != m_list || !EdListHasElement(m_list, parent->m_recNum)) {
        return ListResult::noParent;
    }
    if (*parent == *this) return ListResult::parentIsBelow;
    const int above = EdListCountParents(m_list, parent->m_recNum, EdListItemHdrTag::subLevel);
    if (above < 0) return ListResult::parentIsBelow;
    for (int recNum = parent->m_recNum; recNum != 0;
         recNum = m_list->GetHeader(recNum)->GetParent()) {
        if (recNum == m_recNum) return ListResult::parentIsBelow;
    }
    return IsSubLevelTooDeep(static_cast<short>(above + 1)) ? ListResult::tooDeep : Result::ok;
}
