/*
 * Opens list elements in forms, locks and saves them, and tells the person why something was
 * refused. Each open form has an Edit that owns its element and is reached through the form's
 * reference value. OpenEdit builds that Edit, lets the caller prepare the element and has the form
 * made; from then on EdListEditProc turns form events into calls on the element. The first change
 * of a field takes the write lock, and both locking and saving first check that the form still
 * shows the newest record. The Edit lives until the form is destroyed, or until opening fails.
 */
#include "platform/rollbook/edit_form.h"

#include <algorithm>
#include <map>
#include <memory>

#include "platform/basekit/tstring.h"
#include "platform/filewarden/active_file.h"
#include "platform/filewarden/committed.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/pending_warnings.h"
#include "platform/formsmith/tab_events.h"
#include "platform/frontdesk/main_window.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/activate_children.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/item_messages.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/open_edits.h"
#include "platform/rollbook/own_editor.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/rollbook/record_renewal.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/taken_names.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/rival_rows.h"
#include "platform/traitbox/attribute_container.h"

using namespace OpenEdits;

namespace {

// Held by pointer, because forms and callers keep the address of an Edit while others are added
// and removed.
std::vector<std::unique_ptr<Edit>>& Edits() {
    static std::vector<std::unique_ptr<Edit>> edits;
    return edits;
}

std::map<const EdListTag*, EdListFormOpener>& Openers() {
    static std::map<const EdListTag*, EdListFormOpener> openers;
    return openers;
}

Edit* EditOf(const FormWinTag* form) {
    // The reference value was stored as EdListEditData, so the way back from void has to go
    // through that type before it reaches Edit. Only for forms that have an Edit.
    return static_cast<Edit*>(static_cast<EdListEditData*>(FormWinGetRefCon(form)));
}

// Shows the element's record as it is now.
void ShowRecord(Edit& edit) {
    // The element's record may lie at another address than before, so the form is pointed to it
    // before it is redrawn.
    edit.form->MoveData(edit.form->data, edit.owned->GetDiskDataPtr());
    FormMgrRefresh(edit.form, 1);
}

// Whether the record was edited since the form was filled; a posting doesn't count. The element
// can't tell, because its getters take the newest record as long as nothing is changed in it.
bool IsOvertaken(const Edit& edit) {
    // The old edit data is the copy that stands for what the form was filled with. If it is new,
    // gone, without data or still current, nothing can have overtaken it.
    const CAbstractEdListElement* shown = edit.owned->GetOldEditData();
    if (!shown || shown->IsNew() || shown->IsGone() || !shown->HasDiskData() ||
        !shown->IsRefDataOutOfDate(0)) {
        return false;
    }
    // Being out of date says only that something was written. Which fields differ decides whether
    // it concerns the person.
    const auto newest = EdListInstantiateClass(edit.list, shown->GetRecNum(), featurePlain);
    const void* stored = newest->GetDiskDataPtr();
    if (!stored) return false;
    const auto differIn = [&](FieldGroups fields) {
        return HaveDifferentFields(*edit.list->m_info, shown->GetDiskDataPtr(), stored, fields);
    };
    // Where nothing differs, it is what a list keeps beside the record.
    if (differIn(userFields) || !differIn(internalFields)) return true;
    // That may have changed along with internal fields, too.
    newest->CopyUserFields(newest->WritableRecord(), shown->GetDiskDataPtr());
    return newest->IsRefDataOutOfDate(0);
}

// Fills the form and its edit state from the newest record. Changes of the element that the engine
// could carry over to that record stay.
void Restart(Edit& edit) {
    CAbstractEdListElement& element = *edit.owned;
    // An element that is still behind the stored record couldn't be carried over, so its changes
    // go. The setup then runs only on an element without changes, and the edit state is taken
    // last, so that later comparisons start from what the form shows.
    if (element.IsNotNew() && element.IsRefDataOutOfDate(0)) element.DropChanges();
    if (!element.IsDirty()) element.FeatureSpecialSetup();
    if (edit.editState) element.ReinitEditState(edit.editState, 0);
    edit.foreignChanges = GetForeignChanges();
    ShowRecord(edit);
    // The form's objects have their places already.
    edit.list->Send(ELMSG_SET_FORM_TITLE, edit.view, edit.form, true);
    edit.list->Send(ELMSG_INIT_EDIT_FORM, edit.view, edit.form);
}

// The form's lock keeps off other programs, but not this one: a list window may have moved the
// element, or a merge may have changed what it names. What the form hasn't changed is as stored.
void TakeOverFromThisProgram(Edit& edit) {
    // Called by Save when the write lock is already held. It needs three versions of the record:
    // the edited one, the one the form was filled with and the stored one. Comparing the first two
    // shows what the person has changed; the rest follows the third.
    if (!IsOvertaken(edit)) return;
    CAbstractEdListElement& element = *edit.owned;
    CAbstractEdListElement* shown = element.GetWritableOldEditData();
    const auto newest = EdListInstantiateClass(edit.list, element.GetRecNum(), featurePlain);
    // Containers know their attributes once they have been handed out.
    for (const CAbstractEdListElement* each : {&element, shown, newest.get()}) {
        if (each->ContainAttributes()) each->GetAttributeContainer();
    }
    void* record = element.WritableRecord();
    void* before = shown->GetDiskDataPtr();
    const void* stored = newest->GetDiskDataPtr();
    if (!record || !before || !stored) return;
    {
        // The block ends the renewal before the form shows the merged record.
        const RecordRenewal renewal(*edit.list->m_info, *element.GetRefDataPtr());
        edit.list->m_info->TakeOver(record, before, stored);
    }
    // The form stays open when it can't be saved.
    if (edit.form) ShowRecord(edit);
}

// The first lock of a form's element. What the form shows and its edit state keeps must be of the
// record that is locked, or saving would write it over somebody else's change.
bool LockForForm(Edit& edit, int kind, LockReturnInfoType& answer) {
    // Ends in one of three ways: the lock is held and the form is current, the lock is refused for
    // a reason that the caller reports, or the form was filled anew. In the last case the lock is
    // tried again only if the person needn't be told about the change.
    CAbstractEdListElement& element = *edit.owned;
    const auto acquire = [&] { return EdListElementAcquireLockNoMsg(&element, kind, 0, &answer); };
    if (acquire()) {
        if (!IsOvertaken(edit)) return true;
        // The lock was granted on a record that the form doesn't show, so it is given back before
        // the form starts over.
        EdListElementReleaseLock(&element, kind);
    } else if (answer.status != LockReturnInfoType::changed) {
        // Another holder or a deleted record can't be helped by filling the form anew.
        return false;
    } else if (!element.IsDirty() && !IsOvertaken(edit)) {
        // Nothing was edited and no field that counts has changed, so showing the newest record is
        // enough for a second try.
        ShowRecord(edit);
        return acquire();
    }
    // What the person has done elsewhere in this program is no news to them.
    const bool isNews =
        edit.foreignChanges != GetForeignChanges() || element.IsEditDataDirty(edit.editState);
    Restart(edit);
    if (!isNews) return acquire();
    // Set explicitly, because the lock may have been granted and released above, and the caller
    // picks its message by this status.
    answer.status = LockReturnInfoType::changed;
    return false;
}

// The person who changes a field first gets the record to themselves.
bool BeginChange(Edit& edit) {
    CAbstractEdListElement& element = *edit.owned;
    // An element that holds the lock already isn't asked to lock again, so further fields pass
    // straight through.
    if (!element.IsWriteLocked() &&
        !EdListElementAcquireLock(&element, lockWrite, edit.form, 0, nullptr)) {
        return false;
    }
    // From here on the form must write into the record that can be changed, not into the one it
    // was showing.
    edit.form->MoveData(edit.form->data, element.WritableRecord());
    return true;
}

// Has the list fit the form to its element. What a form was limited to when it was opened holds
// only for its first element.
void SetUpForm(const Edit& edit, bool isFirstElement) {
    edit.list->Send(ELMSG_SET_FORM_TITLE, edit.view, edit.form, isFirstElement);
    edit.list->Send(ELMSG_INIT_EDIT_FORM, edit.view, edit.form);
    edit.list->Send(ELMSG_REPOSITION_FORM, edit.view, edit.form);
    edit.list->Send(ELMSG_PLACE_FORM_OBJECTS, edit.view, edit.form);
    edit.list->Send(ELMSG_ADJUST_FORM_FOR_EDIT, edit.view, edit.form);
}

void GoToFirstField(const Edit& edit) {
    // An answer of 0 means that the list names no first field, and the focus stays where it is.
    if (const auto first = edit.list->Send(ELMSG_GET_FIRST_FIELD, edit.view, edit.form)) {
        FormWinSelectObj(edit.form, static_cast<short>(first), 0);
    }
}

void StartNext(Edit& edit) {
    CAbstractEdListElement& element = *edit.owned;
    // Taken before the element is cleared, because PrepareForNext is told which record was just
    // saved.
    const int saved = element.GetRecNum();
    // The locks belong to the saved record, so they go while the element still stands for it.
    element.ReleaseAllLocks();
    element.ClearForNext(0);
    element.SetTypeFromView(edit.view);
    element.FeatureSpecialSetup();
    // Follows the setup, so that the values a new element starts with don't count as changes of
    // the person.
    element.ReinitEditState(edit.editState, 0);
    ShowRecord(edit);
    element.PrepareForNext(edit.form, saved, edit.view);
    SetUpForm(edit, false);
    GoToFirstField(edit);
}

// The list says itself what it has against it.
bool MayOpenBesideOthers(const Edit& edit) {
    const CAbstractEdListElement& element = *edit.owned;
    // The edit that is being opened has no form yet, so it isn't compared with itself. Forms of
    // other views don't count.
    for (FormWinTag* form : EdListGetEditForms(edit.list)) {
        if (EditOf(form)->view != edit.view) continue;
        const EdListFormConflict conflict{element.IsNew() ? nullptr : &element,
                                          EdListGetFormElement(form), element.UseAbstractParent(),
                                          form};
        // Starts as true, so a list that doesn't answer the message has no objection.
        unsigned char mayOpen = true;
        edit.list->Send(ELMSG_CAN_OPEN_FORM, edit.view, &conflict, &mayOpen);
        if (!mayOpen) return false;
    }
    return true;
}

// Tells the lists' open forms when an element has become active or inactive, whoever made it so. A
// form puts that into the record that it edits, so it mustn't hear of what is then rolled back.
class ActiveStatusFollower final : CNotify<CNotifyDataEdListElementForUI>,
                                   CNotify<DBMgr::CNotifyDataCommitted> {
    void OnNotify(const CNotifyDataEdListElementForUI* change) override {
        if (!change->m_isHiddenChanged || !change->m_element || Edits().empty()) return;
        CAbstractEdListElement& element = *change->m_element;
        // A change from outside is passed on at once. One made here waits for the commit; if the
        // same element changes twice before it, the later status replaces the earlier.
        if (change->m_isForeign) return TellForms(element);
        m_changed[{change->m_list, element.GetRecNum()}] = element.GetIsHidden();
    }
    void OnNotify(const DBMgr::CNotifyDataCommitted* committed) override {
        if (m_changed.empty() || !IsActiveDatabase(committed->m_database)) return;
        // The map is emptied before the first form is told, so changes that come up meanwhile are
        // collected for the next commit.
        for (const auto& [place, isHidden] : std::exchange(m_changed, {})) {
            const auto& [list, recNum] = place;
            if (EdListHasElement(list, recNum) &&
                list->GetHeader(recNum)->GetIsHidden() == isHidden) {
                TellForms(*EdListInstantiateClass(list, recNum, featurePlain));
            }
        }
    }

    static void TellForms(CAbstractEdListElement& element) {
        for (FormWinTag* form : EdListGetEditForms(element.GetList())) {
            const Edit& edit = *EditOf(form);
            // A form in the middle of its own save knows the new status already and mustn't have
            // its record changed under it.
            if (edit.owned->IsBeingSaved()) continue;
            Tell(edit, element);
            // Its parts stay inactive when it becomes active, but from now on they needn't.
            if (!element.GetIsHidden() && edit.owned->IsDescendant(element)) {
                Tell(edit,
                     *EdListInstantiateClass(edit.list, edit.owned->GetRecNum(), featurePlain));
            }
        }
    }
    static void Tell(const Edit& edit, CAbstractEdListElement& element) {
        edit.list->Send(ELMSG_HIDDEN_FLAG_CHANGED, edit.view, edit.form,
                        element.GetIsHidden() ? setInactive : setActive, &element);
    }

    // The new status by list and record number. An inner transaction may have been rolled back.
    std::map<std::pair<EdListTag*, int>, bool> m_changed;
} activeStatusFollower;

// Opens the form of a record, or brings the open one to the front. `prepare` gets the element
// before the form is made, and may refuse.
template <class Prepare>
FormWinTag* OpenEdit(EdListTag* list, short view, int recNum, FormWinTag* parent, Prepare prepare,
                     void* previousState = nullptr, bool* wasHandled = nullptr) {
    for (const auto& open : Edits()) {
        // New records have number 0 and never match, so several forms for new elements can be open
        // beside each other.
        if (recNum > 0 && open->list == list && open->owned->GetRecNum() == recNum) {
            ChooseWindow(open->form);
            return open->form;
        }
    }
    Edit* edit = StartEdit(list, view, recNum, previousState);
    if (!edit) return nullptr;
    // The order matters: `prepare` may give the element a parent, and the other forms are asked
    // about the element with that parent. A refusal at one step skips the later ones.
    const bool mayOpen = (recNum > 0 || edit->owned->CanAddItem()) && prepare(*edit->owned) &&
                         MayOpenBesideOthers(*edit);
    FormWinTag* form = mayOpen ? OpenForm(edit, parent, parent && parent->modal) : nullptr;
    // Read before EndEdit, which frees the Edit along with its flags.
    if (wasHandled) *wasHandled = edit->flags & editedByList;
    if (!form) EndEdit(edit);
    return form;
}

}  // namespace

namespace OpenEdits {

std::int64_t GetForeignChanges() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file ? file->GetDatabase().ForeignChanges() : 0;
}

bool Save(Edit& edit) {
    CAbstractEdListElement& element = *edit.owned;
    // A form in which no field was changed has held no lock, unless for a dialog that was
    // cancelled.
    if (element.CheckForWriteLock()) {
        edit.isUntouched = element.IsNotNew() && edit.form && edit.form->Send(formIsDirty) == 0;
        TakeOverFromThisProgram(edit);
    } else {
        const bool isTouched = element.IsEditDataDirty(edit.editState);
        edit.isUntouched = !isTouched;
        // Brings in what other programs have written; without it the check for an overtaken record
        // would look at old data.
        EdListRefreshList(edit.list).LogFailure();
        if (IsOvertaken(edit)) {
            // An untouched form simply takes the newest record. One with changes must get the lock
            // first, and LockForForm refuses when those changes met news from elsewhere; saving
            // stops then.
            if (!isTouched) {
                element.DropChanges();
                Restart(edit);
            } else if (!BeginChange(edit)) {
                return false;
            }
        }
    }
    // The header's change number tells whether a save wrote anything. A new element has no header
    // yet and counts as 0.
    const auto getVersion = [&] {
        return element.IsNew() ? 0 : element.GetList()->GetHeader(element.GetRecNum())->change;
    };
    const std::int64_t before = getVersion();
    // Asked before saving, since the header has the new status afterwards.
    const bool wasInactive =
        element.IsNotNew() && edit.list->GetHeader(element.GetRecNum())->GetIsHidden();
    // Must be made before the save, while the former state can still be read.
    auto undo = std::make_unique<ElementUndo>(edit.list, edit.view, element.GetRecNum());
    const ResultCode result = element.Save(edit.form, 0, edit.editState);
    // The mark holds for the duration of the element's save, where IsUntouched can be asked, and
    // is cleared whatever the result.
    const bool isUntouched = std::exchange(edit.isUntouched, false);
    // Who has changed nothing needn't wait for others.
    if (isUntouched && result == ListResult::noWriteLock && !element.IsGone()) return true;
    if (Result::Failed(result)) {
        element.TweakFormUIOnValidateFailed(edit.form, result);
        EdListHandleReturn(result, &element, edit.form);
        FormWinPassPendingWarnings(edit.form);
        return false;
    }
    // Saving can succeed and leave no element, and then there is nothing to process or to undo.
    if (element.IsGone()) return true;
    if (edit.saved) *edit.saved = element.GetRecNum();
    element.ElementPostProcess(edit.editState);
    if (edit.form) edit.list->Send(ELMSG_FORM_SAVED, edit.view, edit.form, &element, edit.list);
    // Where nothing was written, the former change can still be taken back.
    if (getVersion() != before) ElementUndo::Remember(std::move(undo));
    // Only a save that turned an inactive element active leads to the question about its children.
    if (wasInactive && !element.GetIsHidden()) AskToActivateChildren(element);
    return true;
}

bool IsUntouched(const FormWinTag* form) {
    // EditOf may be used only after the check that the form belongs to an Edit.
    return form && EdListIsEditForm(form) && EditOf(form)->isUntouched;
}

Edit* StartEdit(EdListTag* list, short view, int recNum, void* previousState) {
    if (!DBMgr::DBManager::GetActiveFileMgr()) {
        new DelayedWarnMsg(DBMgr::RefuseWithoutFile().GetMessage().c_str());
        return nullptr;
    }
    if (recNum > 0) {
        // It may have gone while it could still be seen.
        if (const Util::Status read = EdListRefreshList(list); read.Failed()) {
            new DelayedWarnMsg(read.GetMessage().c_str());
            return nullptr;
        }
        if (list->GetHeader(recNum)->GetDeleted()) {
            LockReturnInfoType gone;
            gone.status = LockReturnInfoType::deleted;
            EdListTellWhyLocked(gone, list, nullptr);
            return nullptr;
        }
    }
    auto element = EdListInstantiateClass(list, recNum, featureSeparateEdit);
    // An element that comes back with another number isn't the one that was asked for, and counts
    // as a failure like one that can't be read.
    if (!element || element->GetRecNum() != recNum || !element->ReadFromDisk()) return nullptr;
    if (recNum == 0) {
        // What the view gives it is no edit.
        element->SetTypeFromView(view);
        element->FeatureSpecialSetup();
    }
    // The Edit is in the list before it has a form. Whoever called StartEdit must call EndEdit if
    // no form comes of it.
    Edit* edit = Edits().emplace_back(std::make_unique<Edit>()).get();
    edit->list = list;
    edit->view = view;
    edit->element = element.get();
    // Taken after the setup above, so the starting values of a new element belong to the state it
    // is compared with. A previous state from the caller goes in here.
    edit->editState = element->InitEditState(ListData(previousState));
    edit->owned = std::move(element);
    return edit;
}

void EndEdit(Edit* edit) {
    // Frees the Edit and its element, so neither may be used afterwards. A pointer that isn't in
    // the list does nothing.
    std::erase_if(Edits(), [=](const auto& open) { return open.get() == edit; });
}

FormWinTag* OpenForm(Edit* edit, FormWinTag* parent, bool modal) {
    EdListTag* list = edit->list;
    const short view = edit->view;
    // The list is asked first. If it makes no form, the registered opener does, unless the list
    // has marked the Edit as dealt with by itself. On null the caller still has to end the Edit.
    auto* form = ListData::Pointer<FormWinTag>(
        list->Send(ELMSG_OPEN_EDIT_FORM, view, static_cast<EdListEditData*>(edit), parent, modal));
    const EdListFormOpener opener = Openers()[list];
    if (!form && opener && !(edit->flags & editedByList)) form = opener(edit, parent, modal);
    if (!form) return nullptr;
    edit->form = form;
    SetUpForm(*edit, true);
    GoToFirstField(*edit);
    return form;
}

}  // namespace OpenEdits

std::int64_t EdListEditProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                            short objectId, std::int64_t lData1, std::int64_t lData2) {
    // Both references stay good until formDestroyed, which is why that event ends the Edit as its
    // last act.
    Edit& edit = *EditOf(form);
    CAbstractEdListElement& element = *edit.owned;
    if (event == formTabShown) return edit.list->Send(ELMSG_FORM_TAB_SHOWN, edit.view, form);
    switch (event) {
        case formCreated:
            // Set while the form is still being made, so that searches for the Edit by its form
            // succeed before OpenForm has the result.
            edit.form = form;
            return 0;
        case formAttached:
            element.AdviseNotificationLists();
            return 0;
        case formEditStarts:
            // A 1 refuses the change, as it does for formSave below: without the lock, the field
            // mustn't be edited.
            return BeginChange(edit) ? 0 : 1;
        case formFieldFocused:
            edit.list->Send(ELMSG_FORM_STEP, edit.view, form, objectId);
            return 0;
        case formFieldLeft:
            return element.ExitField(form, objectId, static_cast<int>(lData1));
        case formGetHint:
            return element.OnGetHintText(ListData::Pointer<char>(lData1), objectId);
        case formGetCurrencyKind:
            return element.OnFieldHasCustomStaticText(objectId) ? amountInCurrency : noCurrency;
        case formGetCurrencyCode:
            return element.OnGetFieldCustomStaticText(objectId,
                                                      *ListData::Pointer<Util::TString>(lData2));
        case formFieldEntered:
            return element.FormValidateField(form, objectId, ListData::Pointer<void>(lData2),
                                             lData1 != 0);
        case formBeforeKey:
            return element.BeforeKey(objectId, ListData::Pointer<KeyEvenInfoTag>(lData2), form);
        case formDataChanged:
            // A field that lies in the record itself has no setter to say so.
            if (object->IsInMemory()) element.SetDirty(userFieldsDirty, rowDataDirty);
            return element.FieldDataChanged(form, objectId);
        case formFieldRefused:
            element.OnValidateFieldFailed(objectId, object, static_cast<ResultCode>(lData1), form);
            return 0;
        case formClicked:
            return element.FormButtonClick(form, objectId, 0);
        case formIsDirty:
            return element.IsEditDataDirty(edit.editState);
        case formSave:
            return Save(edit) ? 0 : 1;
        case formNext:
            StartNext(edit);
            return 0;
        case formDetached:
            // Undoes what formAttached did, before the element hears that its form closes.
            element.UnadviseNotificationLists();
            element.FormClose(form);
            return 0;
        case formDestroyed:
            edit.list->Send(ELMSG_DROP_FORM_SUBSCRIBER, edit.view, form);
            element.FormDestroy(form);
            edit.list->Send(ELMSG_EDIT_FORM_DESTROYED, edit.view, form);
            // Comes last, because the element and the list are still needed for the calls above.
            EndEdit(&edit);
            return 0;
        default:
            return 0;
    }
}

bool EdListElementAcquireLock(CAbstractEdListElement* element, int kind, FormWinTag* form, short,
                              LockReturnInfoType* info) {
    LockReturnInfoType unasked;
    // Callers may pass no `info`, but the status is needed here for the second try and for the
    // message.
    LockReturnInfoType& answer = info ? *info : unasked;
    // Compares the element object, not its number: another copy of the same record isn't what the
    // form shows and is locked the plain way.
    const auto shown = std::find_if(Edits().begin(), Edits().end(), [&](const auto& edit) {
        return edit->form && edit->element == element;
    });
    // Noted before the first attempt. An element without changes has nothing to lose when the
    // record has moved on, so it may try once more.
    const bool mayStartOver = !element->IsDirty();
    const auto acquire = [&] { return EdListElementAcquireLockNoMsg(element, kind, 0, &answer); };
    // The first write lock of a form's element goes through LockForForm, which checks what the
    // form shows. Elements without a form, and those that hold the lock, are locked directly.
    const bool isGranted =
        shown != Edits().end() && !element->CheckForWriteLock()
            ? LockForForm(**shown, kind, answer)
            : acquire() ||
                  (mayStartOver && answer.status == LockReturnInfoType::changed && acquire());
    if (!isGranted) EdListTellWhyLocked(answer, element->GetList(), form);
    return isGranted;
}

void EdListTellWhyLocked(const LockReturnInfoType& info, EdListTag* list, FormWinTag* form) {
    // In server mode no message is shown.
    if (IsServerMode(true)) return;
    switch (info.status) {
        case LockReturnInfoType::changed:
            new DelayedEdListItemChangedMsg(form, list);
            break;
        case LockReturnInfoType::deleted:
            new DelayedEdListDeleteNCloseMsg(form, list);
            break;
        default:
            // A lock that couldn't be tried at all has a failure of its own, which goes before the
            // question of who holds it.
            if (const Util::Status failure = GetLockFailure(); failure.Failed()) {
                new DelayedWarnMsg(failure.GetMessage().c_str());
            } else {
                new DelayedEdListInUseMsg(WhoHasTheLock(info), list,
                                          info.recNum > 0 ? DelayedEdListInUseMsg::element
                                                          : DelayedEdListInUseMsg::wholeList);
            }
    }
}

FormWinTag* EdListDoEdit(EdListTag* list, short view, int recNum, FormWinTag* parent,
                         const CAbstractEdListElement* above) {
    return OpenEdit(list, view, recNum, parent, [&](CAbstractEdListElement& element) {
        if (!above || above->IsNotValid()) return true;
        // Refuses without a word of its own, while a failure to set the parent is reported below.
        if (!element.CanAddThisItem(*above)) return false;
        const ResultCode result = element.SetParent(*above, CBFunctor0());
        // Without a form, as it isn't made until the element has been prepared.
        if (Result::Failed(result)) EdListHandleReturn(result, &element, nullptr);
        return !Result::Failed(result);
    });
}

FormWinTag* EdListDoEdit(const CAbstractEdListElement& model, FormWinTag* parent) {
    // A model that isn't stored yet opens a new element, which gets its contents from the model in
    // PostInit.
    return OpenEdit(model.GetList(), model.GetView(), model.IsNew() ? 0 : model.GetRecNum(), parent,
                    [&](CAbstractEdListElement& element) {
                        element.PostInit(&model);
                        return true;
                    });
}

FormWinTag* EdListDoEditFrom(EdListTag* list, short view, int recNum, void* editState) {
    const auto asItIs = [](CAbstractEdListElement&) { return true; };
    return OpenEdit(list, view, recNum, nullptr, asItIs, editState);
}

bool EdListEditInAnyWay(EdListTag* list, short view, int recNum) {
    const auto asItIs = [](CAbstractEdListElement&) { return true; };
    bool wasHandled = false;
    // True as well when the list did the editing itself and there is no form to return.
    return OpenEdit(list, view, recNum, nullptr, asItIs, nullptr, &wasHandled) || wasHandled;
}

bool EdListEditModally(EdListTag* list, short view, int recNum) {
    const auto isOfRecord = [&](const auto& open) {
        return recNum > 0 && open->list == list && open->owned->GetRecNum() == recNum;
    };
    // A record that is already open is brought to the front in the form it has, which isn't run
    // modally.
    if (std::ranges::any_of(Edits(), isOfRecord)) return EdListDoEdit(list, view, recNum);
    Edit* edit = StartEdit(list, view, recNum);
    if (!edit) return false;
    FormWinTag* front = FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
    const bool mayOpen = recNum > 0 || edit->owned->CanAddItem();
    FormWinTag* form = mayOpen ? OpenForm(edit, front, true) : nullptr;
    if (form) {
        // The Edit may be gone when this returns, since destroying the form ends it. Only the
        // form's address is compared below.
        FormWinRun(form);
    } else {
        EndEdit(edit);
    }
    return form != nullptr;
}

bool EdListDoDuplicate(CAbstractEdListElement& source, FormWinTag* parent) {
    if (source.IsNew() || !source.IsOkDuplicate()) return false;
    const short view = source.GetView();
    bool opensItself = false;
    const auto prepare = [&](CAbstractEdListElement& copy) {
        ResultCode result = copy.DuplicateItself(source);
        if (!Result::Failed(result)) result = copy.DuplicateFinish(source);
        if (Result::Failed(result)) EdListHandleReturn(result, &copy, nullptr);
        // A list may offer its own way to go on with the copy. `prepare` then says no, so that
        // OpenEdit drops this Edit, and the result is still true.
        opensItself = !Result::Failed(result) && copy.PopupSpecialDup(view);
        return !Result::Failed(result) && !opensItself;
    };
    return OpenEdit(source.GetList(), view, 0, parent, prepare) || opensItself;
}

void EdListRestartForm(FormWinTag* form) { Restart(*EditOf(form)); }

bool EdListSetFormType(FormWinTag* form, const char* typeName) {
    Edit& edit = *EditOf(form);
    Util::TString name(typeName);
    const bool hasTypes = edit.list->Send(ELMSG_SET_TYPE_BY_NAME, edit.view,
                                          static_cast<EdListEditData*>(&edit), &name, true);
    ShowRecord(edit);
    // The form keeps its element and only the type has changed, so what it was limited to when it
    // was opened still holds.
    SetUpForm(edit, true);
    return hasTypes;
}

std::string EdListGetFormHelp(FormWinTag* form) {
    Util::TString anchor;
    if (EdListIsEditForm(form)) {
        const Edit& edit = *EditOf(form);
        edit.list->Send(ELMSG_GET_FORM_HELP, edit.view, nullptr, form, &anchor);
    }
    // The list's anchor goes before the help that the form was made with.
    return anchor.IsEmpty() ? form->help : anchor.c_str();
}

CAbstractEdListElement* EdListGetFormElement(const FormWinTag* form) {
    const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(form));
    // A form without a reference value gives null, so this can be asked of one that edits no
    // element.
    return edit ? edit->element : nullptr;
}

void EdListSetFormOpener(EdListTag* list, EdListFormOpener opener) { Openers()[list] = opener; }

bool EdListIsEditForm(const FormWinTag* form) {
    return std::ranges::any_of(Edits(), [&](const auto& open) { return open->form == form; });
}

std::vector<FormWinTag*> EdListGetEditForms(const EdListTag* list) {
    std::vector<FormWinTag*> forms;
    for (const auto& open : Edits()) {
        // An Edit whose form is still to be made is left out.
        if (open->list == list && open->form) forms.push_back(open->form);
    }
    return forms;
}

void EdListHandleReturn(ResultCode result, CAbstractEdListElement* element, FormWinTag* form) {
    char text[1024] = "";
    Util::TString help;
    short focus = 0;
    // Who fails without a reason has told the person, or was told no. Who has left a warning for
    // the form needs no general text beside it.
    const bool isTold = result == Result::fail || (form && FormWinHasPendingWarning(form));
    // The element is asked in any case, since it also names the help and the field to go to. The
    // general text is used only where it has none and the person hasn't been told.
    if (!element->GetErrorStringForResult(result, text, help, focus) && !isTold) {
        Refuse(result).GetMessage().copy(text, sizeof text - 1);
    }
    // The form has said how long it may be.
    if (result == ListResult::textTooLong && isTold) *text = 0;
    // Cleared once its text has been used, so that it can't turn up with a later failure.
    element->LastFailure().clear();
    const std::string remark = RemarkOnTakenName(result, *element);
    // Without a text no message appears, even if there is a remark, but the focus below is still
    // set.
    if (*text) OVWarnMsgWithHelpO("", (text + remark).c_str(), help.c_str());
    if (form && focus != 0) FormWinSelectObj(form, focus, 0);
}

void CAbstractEdListElement::OnValidateFieldFailed(short object, FormObjTag*, ResultCode result,
                                                   FormWinTag* form) {
    EdListHandleReturn(result, this, form);
    // Comes after the message handling, so the refused field gets the focus even if that chose
    // another.
    if (form) FormWinSelectObj(form, object, 0);
}

bool CAbstractEdListElement::IsEditDataDirty(void*) {
    // Attributes are kept apart from the record, so changed ones count even when no field was set.
    CAttributeContainer* own = HasDiskData() ? GetAttributesIn(*GetRefDataPtr()) : nullptr;
    if (own && own->AttributesNeedToBeSaved()) return true;
    if (!IsDirty()) return false;
    const CAbstractEdListElement* before = GetOldEditData();
    // With nothing to compare against, a set field counts as a change.
    if (!before || !before->HasDiskData()) return true;
    // Of the old attributes, that copy knows only what the file has by now.
    if (own) {
        *GetAttributesIn(*before->GetRefDataPtr()) =
            m_unchanged ? *GetAttributesIn(*m_unchanged) : *own;
    }
    // Being dirty says only that something was set. Comparing contents means that a value changed
    // from 5 to 6 and back to 5 leaves nothing to save.
    return !(*GetRefDataPtr() == *before->GetRefDataPtr());
}

std::string DelayedEdListInUseMsg::GetText(const std::string& holder, EdListTag* list, int kind) {
    constexpr int recordInUseBy = 20, recordInUse = 21;
    // The wording for a whole list needs its title, so without a list the text speaks of the
    // record.
    if (kind != wholeList || !list) {
        return Text(Strings::engine, holder.empty() ? recordInUse : recordInUseBy, holder);
    }
    char title[256] = "";
    list->Send(ELMSG_GET_LIST_TITLE, 0, title);
    return Text(formTexts, holder.empty() ? listInUse : listInUseBy, holder, title);
}

void DelayedEdListInUseMsg::ProcessMsg() { OVWarnMsgO(GetText(m_holder, m_list, m_kind).c_str()); }

void DelayedEdListItemChangedMsg::ProcessMsg() {
    constexpr int changedMeanwhile = 22;
    OVWarnMsgO(Text(Strings::engine, changedMeanwhile).c_str());
}

DelayedEdListDeleteNCloseMsg::DelayedEdListDeleteNCloseMsg(FormWinTag* form, const EdListTag*) {
    // The record is gone, so the form is closed without saving. That is requested when the message
    // is made, not when it is shown.
    if (form) DelayedFormWinClose(form, saveNothing, 0);
}

void DelayedEdListDeleteNCloseMsg::ProcessMsg() {
    constexpr int deletedMeanwhile = 23;
    OVWarnMsgO(Text(Strings::engine, deletedMeanwhile).c_str());
}
