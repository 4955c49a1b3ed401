/*
 * Checks where elements stand in their tree and reports places that are damaged. Parent chains and
 * parts are followed through the cached rows, and each walk has a limit, because damaged rows can
 * form a ring. CheckPlace combines them: it first makes sure that the chain above the new parent
 * ends, then looks for the element in it, and last measures the depth of its parts.
 */
#include "platform/rollbook/places.h"

#include <algorithm>

#include "platform/basekit/ops.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/lost_places.h"
#include "platform/rollbook/refusals.h"

namespace {

// How many levels of parts lie below the record, `most` when there are even more.
int CountLevelsBelow(const ListCache& cache, int recNum, int most) {
    // The limit falls by one with each level, which also ends the recursion in a ring. With `most`
    // 2, a chain of five parts answers 2.
    int levels = 0;
    if (most <= 0) return levels;
    for (const int part : cache.GetChildren(recNum)) {
        levels = std::max(levels, 1 + CountLevelsBelow(cache, part, most - 1));
    }
    return levels;
}

}  // namespace

// For 9 below 4 below 2, with 2 at the top, the answer is 2. If `deepest` is 1, the loop ends
// before it reaches the top and the answer is -1, as it is for a ring.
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
    int missing = 0;
    for (int recNum = 1, count = list->GetFileCount(); recNum <= count; ++recNum) {
        missing += list->GetHeader(recNum)->change == 0;
    }
    if (missing > 0) {
        Util::Ops::Log(Util::Ops::error, "The company file lacks " + std::to_string(missing) +
                                             " of the records in " + list->m_description.table +
                                             ".");
    }
    const std::set<int> lost = EdListFindLostPlaces(list);
    if (lost.empty()) return;
    // The set is sorted, so the warning names the lost element with the lowest record number,
    // however many there are.
    const auto element = EdListInstantiateClass(list, *lost.begin(), featurePlain);
    new DelayedWarnMsg(
        Refuse(Refusal::placeIsDamaged, element->GetName(), list).GetMessage().c_str());
}

bool CAbstractEdListElement::IsSubLevelTooDeep(short level) const {
    const int room = GetMaxSubLevel() - level;
    if (room < 0) return true;
    // Parts get no deeper below an element that doesn't.
    const ListCache* cache = m_list->GetCache();
    if (IsNew() || !cache || level <= m_list->GetHeader(m_recNum)->GetSublevel()) return false;
    // Counting one level past the room is enough to tell. With a greatest level of 4 and a new
    // level of 3, the room is 1, and parts two levels deep give 2, which is too many.
    return CountLevelsBelow(*cache, m_recNum, room + 1) > room;
}

ResultCode CAbstractEdListElement::CheckPlace(const CAbstractEdListElement* parent) const {
    if (!parent || parent->IsNotValid()) return Result::ok;
    if (parent->m_list != m_list || !EdListHasElement(m_list, parent->m_recNum)) {
        return ListResult::noParent;
    }
    if (*parent == *this) return ListResult::parentIsBelow;
    // The limit is the largest sub-level that the header's bits can hold. A chain that is longer,
    // broken or circular gives -1 and is refused, so the loop below is sure to reach 0.
    const int above = EdListCountParents(m_list, parent->m_recNum, EdListItemHdrTag::subLevel);
    if (above < 0) return ListResult::parentIsBelow;
    for (int recNum = parent->m_recNum; recNum != 0;
         recNum = m_list->GetHeader(recNum)->GetParent()) {
        if (recNum == m_recNum) return ListResult::parentIsBelow;
    }
    // The element stands one level below its parent: under one at the top, `above` is 0 and the
    // level 1.
    return IsSubLevelTooDeep(static_cast<short>(above + 1)) ? ListResult::tooDeep : Result::ok;
}
