/*
 * Holds the rules for lists whose elements can be parts of other elements: where an element may
 * stand, which names collide, and how two filters on such elements combine. Validate runs on a
 * save and passes an empty element to CheckPlace, which fills it with a namesake if there is one.
 * Answer serves the list's messages, among them moves, which go through MayMove and look for a
 * namesake under the new parent. What differs between lists, such as texts, result codes and
 * whether namesakes merge, comes from TreeInfo.
 */
#include "frame/tree_list.h"

#include "frame/move_checks.h"
#include "frame/purge.h"
#include "frame/tree_criteria.h"
#include "platform/confirmkit/confirm.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/bit_map.h"

namespace TreeList {
namespace {

constexpr int duplicateName = 81;

// Other modules are asked first, also about a move that is too deep.
bool MayMove(CAbstractEdListElement& element, const CAbstractEdListElement* parent,
             const TreeInfo& tree, bool isTooDeep) {
    if (!IsMoveApproved(element)) return false;
    if (isTooDeep) return RefuseMove(tree.moveTooDeepWarning);
    const auto sibling = EdListInstantiateClass(element.GetList(), 0, featurePlain);
    if (!EdListFindDuplicate(&element, sibling.get(), 0, nullptr, parent)) return true;
    // A merge takes the place of the move, so the answer is false after it as well as after the
    // warning.
    if (tree.merges) {
        OnEdListDoMerge(element.GetList(), 0, &element, sibling.get(), mergeSameName);
    } else {
        OVWarnMsgO(duplicateName);
    }
    return false;
}

// Marks an element and those above it, so that a purge keeps the parents of a used part. The walk
// stops at the first marked element, because whoever marked it here went on to its parents too.
// With 5 under 3 under 1, marking 5 sets 5, 3 and 1; marking 7 under 3 then sets 7 and stops at 3.
void MarkWithParents(const CAbstractEdListElement* element, EdListPurgeTag& purge) {
    for (;
         element && element->IsValid() && purge.used && !GetBitN(purge.used, element->GetRecNum());
         element = element->UseAbstractParent()) {
        SetBitN(purge.used, element->GetRecNum());
    }
}

}  // namespace

// Only an active part of an inactive parent is refused; an inactive part may stay below one.
ResultCode CheckParentIsActive(const CAbstractEdListElement& element) {
    const CAbstractEdListElement* parent = element.UseAbstractParent();
    return parent && parent->GetIsHidden() && !element.GetIsHidden() && element.GetIsSub()
               ? ListResult::parentIsInactive
               : Result::ok;
}

ResultCode Validate(CAbstractEdListElement& element, const TreeInfo& tree, FormWinTag* form,
                    void* shownData) {
    // Returned only when all later checks pass; a refusal from any of them takes its place.
    const ResultCode result = element.SetDataBeforeValidate();
    if (const ResultCode inactive = CheckParentIsActive(element); Result::Failed(inactive)) {
        // Another user has made the parent inactive since it was chosen in the form, where the box
        // can't be ticked any more. The next save goes through.
        const ResultCode followed = form ? element.SetIsHidden(true, CBFunctor0()) : Result::ok;
        return Result::Failed(followed) ? followed : inactive;
    }
    // Where elements merge, the other modules are asked only about those that don't.
    const auto ask = [&](bool now) {
        return now ? SmallList::AskToSave(element, shownData) : Result::ok;
    };
    // The two calls of `ask` complement each other, so the modules are asked at most once: here in
    // a list without merging, at the end in one with it.
    if (const ResultCode refusal = ask(!tree.merges); Result::Failed(refusal)) return refusal;
    const auto sibling = EdListInstantiateClass(element.GetList(), 0, featurePlain);
    const ResultCode place = CheckPlace(element, tree, *sibling);
    if (Result::Failed(place)) return place;
    if (sibling->IsValid()) {
        // Only an element that is already in the list merges; a new one with a taken name is
        // handled as a duplicate even where the list merges.
        return tree.merges && element.IsNotNew()
                   ? EdListDoMerge(element.GetList(), 0, &element, sibling.get(), mergeSameName)
                   : ELCheckDuplicateOrPendingDelete(&element, sibling.get(), form);
    }
    const ResultCode refusal = ask(tree.merges);
    return Result::Failed(refusal) ? refusal : result;
}

// A namesake is no failure here: the result is still ok, and the caller must look whether
// `duplicate` has become valid.
ResultCode CheckPlace(CAbstractEdListElement& element, const TreeInfo& tree,
                      CAbstractEdListElement& duplicate) {
    const ResultCode basic = SmallList::CheckNameAndRoom(element);
    if (Result::Failed(basic)) return basic;
    const CAbstractEdListElement* parent = nullptr;
    if (element.GetIsSub()) {
        parent = element.UseAbstractParent();
        const ResultCode place = parent ? element.CheckPlace(parent) : ListResult::noParent;
        // The general codes become the list's own, which GetErrorString looks up again in the same
        // TreeInfo.
        if (place == ListResult::parentIsBelow) return tree.parentIsBelow;
        if (place == ListResult::tooDeep) return tree.tooDeep;
        if (Result::Failed(place)) return place;
    } else if (element.GetSubLevel() != 0) {
        // An element that is no longer a part may still carry its old level. `parent` stays null
        // for it in the search below.
        if (const ResultCode top = element.SetSubLevel(0); Result::Failed(top)) return top;
    }
    EdListFindDuplicate(&element, &duplicate, 0, nullptr, parent);
    return Result::ok;
}

// Gives the narrower of two criteria, or 0 when nothing passes both. If a is 8 (record 5), b is 10
// (record 7) and 7 is a child of 5, the answer is 10, but 0 if a leaves out the parts.
int CombineCriteria(const EdListCritTag& a, const CAbstractEdListElement& first,
                    const EdListCritTag& b, const CAbstractEdListElement& second) {
    if (second.IsChild(first)) return a.flags & EdListCritTag::withoutParts ? 0 : b.code;
    if (first.IsChild(second)) return b.flags & EdListCritTag::withoutParts ? 0 : a.code;
    return 0;
}

std::int64_t CombineNumberedCriteria(const ListMessage& call) {
    const EdListCritTag &a = *call.Criterion(), &b = *call.SecondCriterion();
    const auto elementOf = [&](const EdListCritTag& criterion) {
        return EdListInstantiateClass(call.list, criterion.code - everyElement, featurePlain);
    };
    // Equal codes keep this value, and "all" yields to the other criterion, so elements are made
    // only for two different ones.
    int code = a.code;
    if (a.code == everyElement) {
        code = b.code;
    } else if (b.code != a.code && b.code != everyElement) {
        code = CombineCriteria(a, *elementOf(a), b, *elementOf(b));
    }
    // 1 says that no element can pass both, and the combined criterion is left as it was.
    if (code == 0) return 1;
    call.CombinedCriterion()->code = code;
    return 0;
}

bool GetErrorString(const TreeInfo& tree, short parentField, ResultCode code, char* text,
                    Util::TString& helpAnchor, short& focusObject) {
    const ListResultText texts[] = {
        {ListResult::noParent, Strings::refusals, 89, parentField},
        {tree.tooDeep, Strings::refusals, tree.tooDeepWarning, parentField},
        {tree.parentIsBelow, Strings::refusals, tree.parentIsBelowText, parentField},
    };
    return FindResultText(ListResultTexts(std::span(texts)), code, text, helpAnchor, focusObject);
}

// Names the same messages as the switch in Answer; a message added to one belongs in the other.
bool Answers(EdProcMsgType message) {
    switch (message) {
        case ELMSG_VALIDATE_MOVE:
        case ELMSG_VALIDATE_SUB_LEVEL:
        case ELMSG_COPY_QUALIFIED_NAME:
        case ELMSG_PURGE_MARK_USED:
        case ELMSG_PURGE_DELETE_UNUSED:
            return true;
        default:
            return false;
    }
}

std::int64_t Answer(const TreeInfo& tree, const ListMessage& call) {
    switch (call.message) {
        case ELMSG_VALIDATE_MOVE:
            return MayMove(*call.Element(), call.Parent(), tree,
                           call.Element()->CheckPlace(call.Parent()) == ListResult::tooDeep);
        case ELMSG_VALIDATE_SUB_LEVEL:
            return MayMove(*call.Element(), call.Parent(), tree,
                           call.Element()->IsSubLevelTooDeep(static_cast<short>(call.Number())));
        case ELMSG_COPY_QUALIFIED_NAME:
            call.Element()->GetQualifiedName(call.Buffer());
            return 0;
        case ELMSG_PURGE_MARK_USED:
            MarkWithParents(call.Element(), call.OwnPurge());
            return 1;
        case ELMSG_PURGE_DELETE_UNUSED:
            // Nothing more is held back here, since parents of used elements were already marked
            // by MarkWithParents.
            ListPurge::DeleteUnused(call.list, call.OwnPurge(), [](const auto&) { return true; });
            return 0;
        default:
            return 0;
    }
}

}  // namespace TreeList
