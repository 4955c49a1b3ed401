#include "platform/rollbook/lost_places.h"

#include <algorithm>

#include "platform/entrymill/problem_checkpoint.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"

namespace {

// A list that the preferences have taken levels from keeps the parts that it has.
int GetDeepestLevel(const CAbstractEdListElement& element) {
    return std::max<int>({1, element.GetMaxSubLevel(), element.GetSubLevel()});
}

// Of an element that lies too deep and what is above it, the one that has come there by damage: the
// levels that are stored don't suit each other. Its parts come up with it.
int FindMisplaced(EdListTag* list, int recNum) {
    int at = recNum;
    for (int steps = list->GetFileCount(); steps > 0; --steps) {
        const EdListItemHdrTag& header = *list->GetHeader(at);
        const int above = header.GetParent();
        if (above == 0) break;
        if (!EdListHasElement(list, above) ||
            header.GetSublevel() != list->GetHeader(above)->GetSublevel() + 1) {
            return at;
        }
        at = above;
    }
    return recNum;
}

// Only a person can tell where such an element belongs, but not every form lets them choose. At the
// top level it can be found, and moved.
bool ComesToTopLevel(EdListTag* list, int recNum) {
    constexpr int placeTexts = 3105, cameToTopLevel = 3;
    const auto element = EdListInstantiateClass(list, FindMisplaced(list, recNum), featurePlain);
    const auto none = EdListInstantiateClass(list, 0, featurePlain);
    const ElementWriteLock lock(*element);
    // Another user may just have given it a place.
    if (!lock || !EdListHasLostPlace(list, recNum) ||
        Result::Failed(element->SetParent(*none, CBFunctor0())) || !element->WriteToDisk()) {
        return false;
    }
    ProblemCheckpoint problem;
    problem.Record(*element);
    problem.Record(Text(placeTexts, cameToTopLevel));
    return list->GetHeader(element->GetRecNum())->GetParent() == 0;
}

}  // namespace

bool EdListHasLostPlace(EdListTag* list, int recNum) {
    const auto getParent = [&](int of) {
        const EdListItemHdrTag* header = EdListGetElementHeader(list, of);
        return header ? header->GetParent() : 0;
    };
    // An element finds no parent that lies far too deep, or below what is gone or itself.
    const auto isFound = [&](int of) {
        if (getParent(of) == 0) return true;
        const auto element = EdListInstantiateClass(list, of, featurePlain);
        return element->UseAbstractParent() &&
               EdListCountParents(list, of, GetDeepestLevel(*element)) >= 0;
    };
    if (!EdListHasElement(list, recNum)) return false;
    int above = getParent(recNum);
    if (above != 0 && !EdListHasElement(list, above)) return true;
    if (isFound(recNum)) return false;
    if (isFound(above)) return true;
    // Of those that lie below each other, the highest is the one that has come there by damage.
    const int level = list->GetHeader(recNum)->GetSublevel();
    for (int steps = list->GetFileCount(); above != 0 && above != recNum && steps > 0; --steps) {
        const EdListItemHdrTag* header = EdListGetElementHeader(list, above);
        if (!header || header->GetSublevel() < level) return false;
        above = header->GetParent();
    }
    return above == recNum;
}

// Lists indent their elements by the level that is stored.
bool EdListHasSoundPlace(CAbstractEdListElement& element, bool fix) {
    if (element.GetMaxSubLevel() == 0 || element.GetDeleted()) return true;
    EdListTag* list = element.GetList();
    const int recNum = element.GetRecNum();
    if (EdListHasLostPlace(list, recNum)) return false;
    const int level = EdListCountParents(list, recNum, GetDeepestLevel(element));
    // What only lies below such an element comes back with that.
    if (level < 0 || level == element.GetSubLevel()) return true;
    if (!fix) return false;
    const ElementWriteLock lock(element);
    return lock && !Result::Failed(element.SetSubLevel(static_cast<short>(level))) &&
           element.WriteToDisk();
}

void EdListBringToTopLevel(EdListTag* list) {
    // Of a long chain, more may still be too deep the next time.
    for (bool hasMoved = true; hasMoved;) {
        hasMoved = false;
        for (int recNum = 1; recNum <= list->GetFileCount(); ++recNum) {
            hasMoved |= EdListHasLostPlace(list, recNum) && ComesToTopLevel(list, recNum);
        }
    }
}
