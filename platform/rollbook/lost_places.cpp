#include "platform/rollbook/lost_places.h"

#include <algorithm>
#include <vector>

#include "platform/entrymill/problem_checkpoint.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"

namespace {

// Whether nothing can have lost its place, as in every sound list. Levels that go up with each part
// lead neither in a circle nor too deep.
bool AllLevelsGoUp(EdListTag* list, int deepest) {
    for (int recNum = 1; recNum <= list->GetFileCount(); ++recNum) {
        const EdListItemHdrTag* part = list->GetHeader(recNum);
        const int parent = part->GetParent();
        if (parent == 0 || !EdListHasElement(list, recNum)) continue;
        if (!EdListHasElement(list, parent) || part->GetSublevel() > deepest ||
            part->GetSublevel() <= list->GetHeader(parent)->GetSublevel()) {
            return false;
        }
    }
    return true;
}

}  // namespace

std::set<int> EdListFindLostPlaces(EdListTag* list) {
    std::set<int> lost;
    if (list->GetFileCount() == 0) return lost;
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    if (!element) return lost;
    const int allowed = std::max<int>(1, element->GetMaxSubLevel());
    if (AllLevelsGoUp(list, allowed)) return lost;
    const auto* known = dynamic_cast<const KnowsItsPlace*>(element.get());
    const int deepest = known ? known->GetDeepestLevel() : 0;
    const int count = list->GetFileCount();

    // As they are to be.
    std::vector<int> parents(count + 1);
    std::vector<bool> isFound(count + 1);
    const auto getLevel = [&](int recNum) {
        return parents[recNum] == 0 ? 0 : int{list->GetHeader(recNum)->GetSublevel()};
    };
    // Of some that lie below each other, the one that has come there by damage: its level suits its
    // place the least.
    const auto bringUp = [&](const std::vector<int>& way) {
        const int misplaced = *std::ranges::max_element(
            way, {}, [&](int recNum) { return getLevel(parents[recNum]) - getLevel(recNum); });
        parents[misplaced] = 0;
        lost.insert(misplaced);
        return misplaced;
    };
    const auto findFrom = [&](int top) {
        std::vector<int> next{top};
        while (!next.empty()) {
            const int recNum = next.back();
            next.pop_back();
            std::vector<int> way;
            for (int at = recNum; parents[at] != 0; at = parents[at]) way.push_back(at);
            if (std::ssize(way) > std::max(allowed, std::min(deepest, getLevel(recNum)))) {
                next.push_back(bringUp(way));
                continue;
            }
            isFound[recNum] = true;
            for (const int part : list->GetCache()->GetChildren(recNum)) {
                if (parents[part] == recNum) next.push_back(part);
            }
        }
    };

    for (int recNum = 1; recNum <= count; ++recNum) {
        const int parent = list->GetHeader(recNum)->GetParent();
        if (parent == 0 || !EdListHasElement(list, recNum)) continue;
        if (EdListHasElement(list, parent)) {
            parents[recNum] = parent;
        } else {
            lost.insert(recNum);
        }
    }
    for (int recNum = 1; recNum <= count; ++recNum) {
        if (parents[recNum] == 0) findFrom(recNum);
    }
    // The others lie in circles, or below them.
    std::vector<bool> isSeen(count + 1);
    for (int recNum = 1; recNum <= count; ++recNum) {
        if (isFound[recNum]) continue;
        int at = recNum;
        for (; !isSeen[at]; at = parents[at]) isSeen[at] = true;
        std::vector<int> circle{at};
        while ((at = parents[at]) != circle.front()) circle.push_back(at);
        findFrom(bringUp(circle));
    }
    return lost;
}

bool EdListReturnTo(EdListTag* list, int recNum, int whole) {
    constexpr int placeTexts = 3105, cameToTopLevel = 3, cameBack = 4;
    const int lostPlace = list->GetHeader(recNum)->GetParent();
    if (lostPlace == whole) return true;
    const auto element = EdListInstantiateClass(list, recNum, featurePlain);
    const auto above = EdListInstantiateClass(list, whole, featurePlain);
    const ElementWriteLock lock(*element);
    // Another user may just have given it a place.
    if (!lock || list->GetHeader(recNum)->GetParent() != lostPlace ||
        Result::Failed(element->SetParent(*above, {})) ||
        (whole != 0 && above->GetIsHidden() && Result::Failed(element->SetIsHidden(true, {}))) ||
        !element->WriteToDisk()) {
        return false;
    }
    ProblemCheckpoint problem;
    problem.Record(*element);
    problem.Record(whole == 0 ? Text(placeTexts, cameToTopLevel)
                              : Text(placeTexts, cameBack, above->GetName()));
    return true;
}

// Mostly only a person can tell where such an element belongs, but not every form lets them choose.
// At the top level it can be found, and moved.
void EdListMendLostPlaces(EdListTag* list) {
    // What comes back may bring along what belongs elsewhere.
    for (std::set<int> lost, last; (lost = EdListFindLostPlaces(list)) != last; last = lost) {
        // They would follow each write, which takes long where thousands lie below each other.
        list->UnLoad();
        for (const int recNum : lost) {
            const auto element = EdListInstantiateClass(list, recNum, featurePlain);
            const auto* known = dynamic_cast<const KnowsItsPlace*>(element.get());
            const int whole = known ? known->FindLostWhole() : 0;
            // What belongs to a whole has no parts itself.
            if (whole != 0) {
                for (const int part : list->GetCache()->GetChildren(recNum)) {
                    EdListReturnTo(list, part, 0);
                }
            }
            const bool isBack =
                whole != 0 && EdListReturnTo(list, whole, 0) && EdListReturnTo(list, recNum, whole);
            if (!isBack) EdListReturnTo(list, recNum, 0);
        }
    }
}

bool EdListHasLevelOfPlace(CAbstractEdListElement& element, bool fix) {
    const int level =
        EdListCountParents(element.GetList(), element.GetRecNum(), EdListItemHdrTag::subLevel);
    // It may have no place.
    if (level < 0 || level == element.GetSubLevel()) return true;
    if (!fix) return false;
    const ElementWriteLock lock(element);
    return lock && !Result::Failed(element.SetSubLevel(static_cast<short>(level))) &&
           element.WriteToDisk();
}
