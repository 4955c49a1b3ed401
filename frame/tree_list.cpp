#include "frame/tree_list.h"

#include "platform/formsmith/messages.h"
#include "platform/toolbench/bit_map.h"

namespace TreeList {
namespace {

constexpr short deepestLevel = 4;
constexpr int duplicateName = 81, tooManyLevels = 153;

bool MayMove(CAbstractEdListElement& element, const CAbstractEdListElement* parent) {
    if (ApproveDataEdListElement{ApproveDataEdListElement::move, &element}.ApproveAll().Failed()) {
        return false;
    }
    if (!EdListFindDuplicate(&element, nullptr, 0, nullptr, parent)) return true;
    OVWarnMsgO(duplicateName);
    return false;
}

void MarkWithParents(const CAbstractEdListElement* element, EdListPurgeTag& purge) {
    for (;
         element && element->IsValid() && purge.used && !GetBitN(purge.used, element->GetRecNum());
         element = element->UseAbstractParent()) {
        SetBitN(purge.used, element->GetRecNum());
    }
}

// The deepest first, so that no element goes before its parts.
void DeleteUnused(EdListTag* list, const EdListPurgeTag& purge) {
    const auto element = EdListInstantiateClass(list, 0, featureSingleUser);
    if (!purge.takesPart && !element->ContainAttributes()) return;
    for (short level = deepestLevel; level >= 0; --level) {
        for (int recNum = 1; recNum <= list->GetFileCount(); ++recNum) {
            element->SetRecNum(recNum);
            if (element->GetDeleted() || element->GetSubLevel() != level) continue;
            if (purge.takesPart && !GetBitN(purge.used, recNum)) {
                element->DeleteElement(false, false, deleteNow);
            } else {
                element->ValidateAndCleanAttributes(1, true);
            }
        }
    }
}

}  // namespace

ResultCode CheckParentIsActive(const CAbstractEdListElement& element) {
    const CAbstractEdListElement* parent = element.UseAbstractParent();
    return parent && parent->GetIsHidden() && !element.GetIsHidden() ? ListResult::parentIsInactive
                                                                     : Result::ok;
}

ResultCode CheckPlace(CAbstractEdListElement& element, const TreeInfo& tree,
                      CAbstractEdListElement& duplicate) {
    const ResultCode basic = SmallList::CheckNameAndRoom(element);
    if (Result::Failed(basic)) return basic;
    const CAbstractEdListElement* parent = nullptr;
    if (element.GetIsSub()) {
        parent = element.UseAbstractParent();
        if (!parent) return ListResult::noParent;
        if (*parent == element || parent->IsDescendant(element)) return tree.parentIsBelow;
        if (element.IsSubLevelTooDeep(parent->GetSubLevel() + 1)) return tree.tooDeep;
    } else if (element.GetSubLevel() != 0) {
        element.SetSubLevel(0);
    }
    EdListFindDuplicate(&element, &duplicate, 0, nullptr, parent);
    return Result::ok;
}

bool GetErrorString(const TreeInfo& tree, ResultCode code, char* text, short& focusObject) {
    int entry = 0;
    if (code == ListResult::noParent) entry = 89;
    if (code == tree.tooDeep) entry = 157;
    if (code == tree.parentIsBelow) entry = 87;
    if (entry == 0) return false;
    focusObject = tree.parentField;
    GetIndStringC(GetOVWinInstance(), 2000, entry, text);
    return true;
}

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

std::int64_t Answer(EdListTag* list, EdProcMsgType message, std::int64_t lData1,
                    std::int64_t lData2, std::int64_t lData3) {
    auto* element = ListData::Pointer<CAbstractEdListElement>(lData1);
    const auto purgeOf = [&](std::int64_t slots) -> EdListPurgeTag& {
        return ListData::Pointer<EdListPurgeTag>(slots)[EdListListGetIDFromList(list)];
    };
    switch (message) {
        case ELMSG_VALIDATE_MOVE:
            return MayMove(*element, ListData::Pointer<CAbstractEdListElement>(lData3));
        case ELMSG_VALIDATE_SUB_LEVEL:
            if (element->IsSubLevelTooDeep(static_cast<short>(lData3))) {
                OVWarnMsgO(tooManyLevels);
                return 0;
            }
            return MayMove(*element, ListData::Pointer<CAbstractEdListElement>(lData2));
        case ELMSG_COPY_QUALIFIED_NAME:
            element->GetQualifiedName(ListData::Pointer<char>(lData2));
            return 0;
        case ELMSG_PURGE_MARK_USED:
            MarkWithParents(element, purgeOf(lData2));
            return 1;
        case ELMSG_PURGE_DELETE_UNUSED:
            DeleteUnused(list, purgeOf(lData1));
            return 0;
        default:
            return 0;
    }
}

}  // namespace TreeList
