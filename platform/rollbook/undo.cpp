/*
 * Takes back the last change of a list element by writing back a copy made before it. An
 * ElementUndo is constructed before the change, listens for changes and saves, and goes to
 * Remember once the change is made; from then on Last() owns it. EdListUndoLastEdit takes it out,
 * Apply sends ELMSG_APPLY_UNDO to the list, and EdListWriteBack does the saving. Since the list's
 * messages stand between these steps, they share file-wide variables: applied, restored and
 * newNumbers serve the write-back in progress. A later change marks the copy as overtaken, and a
 * rollback can lift that mark.
 */
#include "platform/rollbook/undo.h"

#include <map>
#include <utility>

#include "platform/confirmkit/confirm.h"
#include "platform/filewarden/active_file.h"
#include "platform/filewarden/committed.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/locked_copy.h"
#include "platform/rollbook/open_edits.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

namespace {

// Never destroyed: the list that made the copy may be gone when the program ends.
std::unique_ptr<ElementUndo>& Last() {
    static auto* last = new std::unique_ptr<ElementUndo>;
    return *last;
}

// What is just being written back.
const CAbstractEdListElement* restored = nullptr;
// Set only while Apply waits for the list to write the copy back, so Reactivates answers false at
// other times.
const ElementUndo* applied = nullptr;
// The constructor sets this around TakeCopy, because ELMSG_GET_UNDO_INFO isn't given the purpose;
// IsOfDeletion reads it.
bool isOfDeletion = false;
// The record number that a deleted element has got instead of its former one, for the list of both.
std::map<std::pair<EdListTag*, int>, int> newNumbers;

constexpr int undoTexts = 3104, notGivenBack = 4, backWithout = 5, namedDeleted = 6, isBack = 7,
              isAsBefore = 8, partsFollowed = 10, undoBringsThemBack = 11;
// The values are also text numbers within undoTexts, so they must not clash with the constants
// above: the two without a number become 2 and 3, and 4 to 8 are taken.
enum Obstacle { nothingToTakeBack = 1, changedByOtherUser, madeElsewhere, listKeepsNoCopy = 9 };

Util::Status RefuseUndo(Obstacle why, const std::string& name = "") {
    return {Result::fail, Text(undoTexts, why, name)};
}

// Set while the last change has been overtaken by one that may be rolled back: undoes that.
std::function<void()> notOvertaken;

// What is rolled back, such as a clean-up that only counts, has overtaken nothing.
class TransactionEnds final : CNotify<DBMgr::CNotifyDataRolledBack>,
                              CNotify<DBMgr::CNotifyDataCommitted> {
    // Waits until no transaction is open any more. The function is taken out before it is called,
    // so it runs once at most.
    void OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) override {
        if (!IsActiveDatabase(rolledBack->m_database) || rolledBack->m_database->InTransaction()) {
            return;
        }
        if (const auto giveBack = std::exchange(notOvertaken, {})) giveBack();
    }
    // After a commit the overtaking change stands, so the way back is dropped and the mark stays.
    void OnNotify(const DBMgr::CNotifyDataCommitted* committed) override {
        if (IsActiveDatabase(committed->m_database)) notOvertaken = {};
    }
} transactionEnds;

}  // namespace

ElementUndo::ElementUndo(EdListTag* list, short view, int recNum, Purpose purpose)
    : m_list(list), m_view(view) {
    m_info.recNum = recNum;
    // Lets Check tell an element that had no stored record from a list that doesn't keep copies.
    m_info.keepsNoCopy = recNum <= 0 || recNum == newRecNum;
    // The copy will have what others have changed so far.
    if (!m_info.keepsNoCopy) EdListRefreshList(list).LogFailure();
    isOfDeletion = purpose == ofDeletion;
    TakeCopy();
    // The flag is reset at once, so that it holds for this one copy. The naming fields are
    // collected while the element still exists; Apply gives them the new one.
    if (std::exchange(isOfDeletion, false) && m_info.saved) {
        m_namingFields.emplace(*EdListInstantiateClass(list, recNum, featurePlain));
    }
}

bool ElementUndo::IsOfDeletion() { return isOfDeletion; }

ElementUndo::~ElementUndo() {
    // The function may hold a pointer to this object, so it must not outlive it.
    if (m_isMade) notOvertaken = {};
    FreeCopy();
}

void ElementUndo::TakeCopy() {
    m_foreignChanges = OpenEdits::GetForeignChanges();
    m_list->Send(ELMSG_GET_UNDO_INFO, m_view, &m_info, &m_info.saved);
}

void ElementUndo::FreeCopy() {
    if (m_info.saved) m_list->Send(ELMSG_FREE_UNDO_INFO, m_view, &m_info, m_info.saved);
    // With the pointer cleared, a second call does nothing and IsPossible answers false.
    m_info.saved = nullptr;
}

void ElementUndo::Remember(std::unique_ptr<ElementUndo> undo) {
    if (undo) {
        // What other users did before the change must not count as done after it.
        EdListNotifyForeignChanges();
        undo->m_overtaken = Overtaken::never;
        // The change itself was heard as one made here and marked the copy as overtaken, which is
        // why the mark is cleared first. From now on, further changes count.
        undo->m_isMade = true;
        undo->TellOfParts();
    }
    Last() = std::move(undo);
}

void ElementUndo::TellOfParts() const {
    // The element itself isn't a part: with 5, 8 and 9 made inactive and 5 as the element, 2 parts
    // are told of.
    const std::size_t parts = m_madeInactive.size() - m_madeInactive.count(m_info.recNum);
    if (parts == 0) return;
    const auto element = EdListInstantiateClass(m_list, m_info.recNum, featurePlain);
    std::string told = Text(undoTexts, partsFollowed, element->GetName(), std::to_string(parts));
    if (m_info.saved) told += " " + Text(undoTexts, undoBringsThemBack);
    OVInfoMsgO(told.c_str());
}

void ElementUndo::OnNotify(const CNotifyDataEdListElement* change) {
    if (change->m_list != m_list || !change->m_element || change->m_kind == elementMaintained) {
        return;
    }
    const int recNum = change->m_element->GetRecNum();
    if (!change->m_isForeign) {
        // Only the step from never to here can be taken back by a rollback. A mark that was set
        // earlier has its own cause and stays.
        if (m_isMade && m_overtaken == Overtaken::never) {
            notOvertaken = [this] { m_overtaken = Overtaken::never; };
        }
        m_overtaken = Overtaken::here;
        if (change->m_isHiddenChanged && change->m_element->GetIsHidden()) {
            m_madeInactive.insert(recNum);
        }
    } else if (m_overtaken == Overtaken::never) {
        // Somebody else has decided on this part since, so Reactivates must not claim it.
        if (change->m_isHiddenChanged) m_madeInactive.erase(recNum);
        if (recNum == m_info.recNum) m_overtaken = Overtaken::byOtherUser;
    }
}

void ElementUndo::OnNotify(const CNotifyDataEdListElementSaving* save) {
    const CAbstractEdListElement& element = *save->m_element;
    // Only a save of this very record, before the change is made, renews the copy, and only if the
    // count of foreign changes has moved since TakeCopy.
    if (m_isMade || !m_info.saved || element.GetList() != m_list ||
        element.GetRecNum() != m_info.recNum ||
        m_foreignChanges == OpenEdits::GetForeignChanges()) {
        return;
    }
    // The old copy must be freed first, since TakeCopy overwrites the pointer to it.
    FreeCopy();
    TakeCopy();
}

Util::Status ElementUndo::Check(const EdListWindow& window) const {
    if (!m_info.saved && !m_info.keepsNoCopy) {
        return RefuseUndo(listKeepsNoCopy, EdListGetWindowTitle(m_list, m_view));
    }
    if (!m_info.saved || m_overtaken == Overtaken::here) return RefuseUndo(nothingToTakeBack);
    const auto changed = EdListInstantiateClass(m_list, m_info.recNum, featurePlain);
    if (m_overtaken == Overtaken::byOtherUser) {
        return changed->IsGone() ? Refuse(Refusal::deletedMeanwhile)
                                 : RefuseUndo(changedByOtherUser, changed->GetName());
    }
    // The window in which it was made may no longer show it.
    const bool isShown =
        window.m_list == m_list && (window.m_view == m_view || changed->CompareView(window.m_view));
    return isShown ? Util::Status()
                   : RefuseUndo(madeElsewhere, EdListGetWindowTitle(m_list, m_view));
}

bool ElementUndo::Apply(std::string& told) {
    if (!IsPossible()) return false;
    // What it has heard of its own writing counts only if that has reached the file.
    applied = this;
    const bool isDone = m_list->Send(ELMSG_APPLY_UNDO, m_view, &m_info) != 0;
    applied = nullptr;
    // EdListWriteBack enters a number here only for a deleted element. Otherwise the lookup yields
    // 0, which below means that the element kept its number. The exchange empties the map for the
    // next time.
    const int recNum = std::exchange(newNumbers, {})[{m_list, m_info.recNum}];
    if (isDone && m_namingFields && recNum != 0) {
        const auto element = EdListInstantiateClass(m_list, recNum, featurePlain);
        for (const std::string& name : m_namingFields->GiveTo(*element)) {
            new DelayedWarnMsg(Text(undoTexts, notGivenBack, element->GetName(), name).c_str());
        }
    }
    // After a failure the mark from its own writing is lifted, so the person can try again.
    m_overtaken = isDone ? Overtaken::here : Overtaken::never;
    if (isDone) {
        const auto element =
            EdListInstantiateClass(m_list, recNum != 0 ? recNum : m_info.recNum, featurePlain);
        told = Text(undoTexts, recNum != 0 ? isBack : isAsBefore, element->GetName());
    }
    return isDone;
}

bool ElementUndo::Reactivates(const CAbstractEdListElement& part) {
    return applied && applied->m_list == part.GetList() &&
           applied->m_madeInactive.contains(part.GetRecNum());
}

Util::Status EdListCheckUndo(const EdListWindow& window) {
    EdListRefreshLists();
    return Last() ? Last()->Check(window) : RefuseUndo(nothingToTakeBack);
}

bool EdListUndoLastEdit(std::string* told) {
    EdListRefreshLists();
    if (!Last() || !Last()->IsPossible()) return false;
    // Last() is empty during the write-back, so whatever is remembered meanwhile stays there on
    // success. On failure the undo is put back.
    std::unique_ptr<ElementUndo> undo = std::move(Last());
    std::string done;
    if (undo->Apply(done)) {
        if (told) *told = done;
        return true;
    }
    Last() = std::move(undo);
    return false;
}

int EdListWriteBack(const CAbstractEdListElement& kept,
                    const std::function<void(CAbstractEdListElement&)>& prepare) {
    EdListTag* list = kept.GetList();
    const bool isDeleted = kept.IsGone();
    if (!kept.HasDiskData()) return 0;
    LockReturnInfoType info;
    // A deleted element is saved under record number 0, as a new record; any other is locked under
    // its own number.
    EdListLockedCopy element(list, isDeleted ? 0 : kept.GetRecNum(), &info);
    if (!element) {
        EdListTellWhyLocked(info, list, nullptr);
        return 0;
    }
    // Stays a failure if there is no writable record.
    ResultCode result = ListResult::fail;
    std::vector<std::string> forgotten;
    if (void* record = element->WritableRecord()) {
        // All of it is changed, whatever it has in common with the record that is stored.
        element->SetDirty(userFieldsDirty, recordDataDirty);
        if (isDeleted) {
            EdListCopyDiskBuffer(list, kept.GetView(), record, kept.GetDiskDataPtr());
            // Its documents went with it.
            element->SetHasAttachments(false);
        } else {
            // The flag is read before the copying and set again after it, so it stays as the
            // stored record has it now.
            const bool hasAttachments = element->GetHasAttachments();
            element->CopyUserFields(record, kept.GetDiskDataPtr());
            element->SetHasAttachments(hasAttachments);
        }
        if (prepare) prepare(*element);
        forgotten = ForgetDeletedElements(*element);
        // Nobody means to merge it with an element that has taken its name meanwhile.
        element->GetEdListConfirm()->SetDefaultMerge(confirmNo);
        element->GetEdListConfirm()->SetDefaultMergeAccount(confirmNo);
        // EdListIsRestored compares addresses, so this must be the very object that is saved, and
        // only during Save.
        restored = &*element;
        result = element->Save();
        restored = nullptr;
    }
    element.ReleaseLocks();
    if (!Result::Failed(result)) {
        // If record 12 was deleted and comes back as 40, this notes 40 under 12, and Apply finds
        // it there.
        if (isDeleted) newNumbers[{list, kept.GetRecNum()}] = element->GetRecNum();
        for (const std::string& name : forgotten) {
            new DelayedWarnMsg(Text(undoTexts, backWithout, element->GetName(), name).c_str());
        }
        return element->GetRecNum();
    }
    EdListHandleReturn(result, &*element, nullptr);
    // The list may miss what it named, and there is no form in which to choose another.
    for (const std::string& name : forgotten) {
        OVWarnMsgO(Text(undoTexts, namedDeleted, element->GetName(), name).c_str());
    }
    return 0;
}

bool EdListIsRestored(const CAbstractEdListElement& element) { return &element == restored; }

void EdListCopyDiskBuffer(EdListTag* list, short view, void* to, const void* from) {
    list->Send(ELMSG_COPY_RECORD_DATA, view, to, from);
}
