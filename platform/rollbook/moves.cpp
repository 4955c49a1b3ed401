#include "platform/rollbook/moves.h"

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"

namespace {

using Element = CAbstractEdListElement;

enum Obstacle { cantMove = 1, takesNoParts, belowItself, nothingBefore, atTheTop };

bool RefuseMove(Obstacle reason) {
    constexpr int moveTexts = 3101;
    OVWarnMsgO(Text(moveTexts, reason).c_str());
    return false;
}

// The element as it is now, ready to be edited. Null when it can't be moved at all.
std::unique_ptr<Element> Movable(EdListTag* list, int recNum) {
    EdListRefreshList(list).LogFailure();
    auto element = EdListInstantiateClass(list, recNum, featureSeparateEdit);
    if (element && element->IsValid() && element->CanMoveElement() != moveNever &&
        element->IsOkToReArrange()) {
        return element;
    }
    RefuseMove(cantMove);
    return nullptr;
}

int ParentOf(EdListTag* list, int recNum) { return list->GetHeader(recNum)->GetParent(); }

// The row before an element's own is that of its parent, or of the sibling before it, or of one of
// that sibling's parts. 0 when there is no such sibling.
int SiblingBefore(EdListTag* list, int recNum) {
    const int position = list->GetIndexPosition(recNum), parent = ParentOf(list, recNum);
    int found = position > 1 ? list->GetIndex()->at(position - 2) : 0;
    // In a damaged file parents may form a circle.
    for (unsigned level = 0; level <= EdListItemHdrTag::subLevel; ++level) {
        const int place = list->GetIndexPosition(found);
        if (found == parent || place < 1 || place >= position) break;
        if (ParentOf(list, found) == parent) return found;
        found = ParentOf(list, found);
    }
    return 0;
}

// `approve` asks the list about the new parent, which isn't valid for the top level.
template <class Approve>
bool PutBelow(short view, Element& element, int parentRecNum, Approve approve) {
    EdListTag* list = element.GetList();
    const auto parent = EdListInstantiateClass(list, parentRecNum, featurePlain);
    if (long reason = 0; parentRecNum != 0) {
        if (parent->IsNotValid() || !parent->CanElementHaveSubs(reason))
            return RefuseMove(takesNoParts);
        if (*parent == element || parent->IsDescendant(element)) return RefuseMove(belowItself);
    }
    if (!EdListElementAcquireLock(&element, lockWrite, nullptr, 0, nullptr)) return false;
    bool moved = approve(parent.get());
    // Lists differ in what they answer after a merge.
    if (element.IsGone()) {
        moved = true;
    } else if (moved) {
        auto undo = std::make_unique<ElementUndo>(list, view, element.GetRecNum());
        ResultCode result = element.SetParent(*parent, CBFunctor0());
        if (!Result::Failed(result)) result = element.Save();
        moved = !Result::Failed(result);
        if (!moved) EdListHandleReturn(result, &element, nullptr);
        if (moved && !element.IsGone()) ElementUndo::Remember(std::move(undo));
    }
    element.ReleaseAllLocks();
    return moved;
}

bool ChangeLevel(short view, Element& element, int parentRecNum) {
    return PutBelow(view, element, parentRecNum, [&](Element* parent) {
        const short level = parent->IsValid() ? parent->GetSubLevel() + 1 : 0;
        return element.GetList()->Send(ELMSG_VALIDATE_SUB_LEVEL, view, &element, parent, level) !=
               0;
    });
}

}  // namespace

bool EdListDoMove(EdListTag* list, short view, int recNum, int parentRecNum) {
    const auto element = Movable(list, recNum);
    if (!element) return false;
    if (parentRecNum == ParentOf(list, recNum)) return true;
    // It comes to stand behind its new parent, or behind the top of those that it leaves.
    int behind = parentRecNum;
    if (behind == 0) {
        behind = recNum;
        for (short level = element->GetSubLevel(); level > 0; --level)
            behind = ParentOf(list, behind);
    }
    const auto target = EdListInstantiateClass(list, behind, featurePlain);
    return PutBelow(view, *element, parentRecNum, [&](Element* parent) {
        return list->Send(ELMSG_VALIDATE_MOVE, view, element.get(), target.get(), parent) != 0;
    });
}

bool EdListDoIndent(EdListTag* list, short view, int recNum, short hideType) {
    const auto element = Movable(list, recNum);
    if (!element) return false;
    const auto other = EdListInstantiateClass(list, 0, featurePlain);
    const auto isShown = [&](int candidate) {
        other->SetRecNum(candidate);
        return other->CompareView(view) && (hideType == withHidden || !other->GetIsHidden());
    };
    int before = isShown(recNum) ? SiblingBefore(list, recNum) : 0;
    while (before != 0 && !isShown(before)) before = SiblingBefore(list, before);
    return before != 0 ? ChangeLevel(view, *element, before) : RefuseMove(nothingBefore);
}

bool EdListDoOutdent(EdListTag* list, short view, int recNum) {
    const auto element = Movable(list, recNum);
    if (!element) return false;
    const int parent = ParentOf(list, recNum);
    return parent != 0 ? ChangeLevel(view, *element, ParentOf(list, parent)) : RefuseMove(atTheTop);
}
