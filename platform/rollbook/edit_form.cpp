#include "platform/rollbook/edit_form.h"

#include <algorithm>
#include <map>
#include <memory>

#include "platform/basekit/tstring.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/undo.h"

namespace {

constexpr int engineTexts = 3100;

constexpr std::size_t longestTypedName = 256;

// An open form and what it edits.
struct Edit : EdListEditData {
    EdListTag* list;
    short view;
    FormWinTag* form = nullptr;
    std::unique_ptr<CAbstractEdListElement> owned;
    std::unique_ptr<ElementUndo> undo;
    // Whoever waits for the new element is told its record number here.
    int* saved = nullptr;

    ~Edit() {
        owned->ReleaseAllLocks();
        if (editState) owned->DestroyEditState(editState);
    }
};

std::vector<std::unique_ptr<Edit>>& Edits() {
    static std::vector<std::unique_ptr<Edit>> edits;
    return edits;
}

std::map<const EdListTag*, EdListFormOpener>& Openers() {
    static std::map<const EdListTag*, EdListFormOpener> openers;
    return openers;
}

Edit* EditOf(const FormWinTag* form) {
    return static_cast<Edit*>(static_cast<EdListEditData*>(FormWinGetRefCon(form)));
}

// Shows the element's record as it is now.
void ShowRecord(Edit& edit) {
    edit.form->MoveData(edit.form->data, edit.owned->GetDiskDataPtr());
    FormMgrRefresh(edit.form, 1);
}

// The person who changes a field first gets the record to themselves.
bool BeginChange(Edit& edit) {
    CAbstractEdListElement& element = *edit.owned;
    if (!element.IsWriteLocked() &&
        !EdListElementAcquireLock(&element, lockWrite, edit.form, 0, nullptr)) {
        return false;
    }
    edit.form->MoveData(edit.form->data, element.WritableRecord());
    return true;
}

bool Save(Edit& edit) {
    CAbstractEdListElement& element = *edit.owned;
    const bool isNew = element.IsNew();
    const ResultCode result = element.Save(edit.form, 0, edit.editState);
    if (Result::Failed(result)) {
        element.TweakFormUIOnValidateFailed(edit.form, result);
        EdListHandleReturn(result, &element, edit.form);
        return false;
    }
    if (element.IsGone()) return true;
    if (!isNew) ElementUndo::Remember(std::move(edit.undo));
    if (edit.saved) *edit.saved = element.GetRecNum();
    element.ElementPostProcess(edit.editState);
    return true;
}

void StartNext(Edit& edit) {
    CAbstractEdListElement& element = *edit.owned;
    const int saved = element.GetRecNum();
    element.ReleaseAllLocks();
    element.ClearForNext(0);
    element.FeatureSpecialSetup();
    element.SetTypeFromView(edit.view);
    element.ReinitEditState(edit.editState, 0);
    ShowRecord(edit);
    element.PrepareForNext(edit.form, saved, edit.view);
    edit.undo.reset();
    edit.list->Send(ELMSG_SET_FORM_TITLE, edit.view, edit.form);
}

// Null when the record can't be read.
Edit* StartEdit(EdListTag* list, short view, int recNum) {
    auto element = EdListInstantiateClass(list, recNum, featureSeparateEdit);
    if (!element || element->GetRecNum() != recNum || !element->ReadFromDisk()) return nullptr;
    if (recNum == 0) element->SetTypeFromView(view);
    Edit* edit = Edits().emplace_back(std::make_unique<Edit>()).get();
    edit->list = list;
    edit->view = view;
    edit->element = element.get();
    edit->editState = element->InitEditState(0);
    edit->owned = std::move(element);
    edit->undo = std::make_unique<ElementUndo>(list, view, recNum);
    return edit;
}

void EndEdit(Edit* edit) {
    std::erase_if(Edits(), [=](const auto& open) { return open.get() == edit; });
}

// Null when the list can't open its form.
FormWinTag* OpenForm(Edit* edit, FormWinTag* parent, bool modal) {
    EdListTag* list = edit->list;
    const short view = edit->view;
    auto* form = ListData::Pointer<FormWinTag>(
        list->Send(ELMSG_OPEN_EDIT_FORM, view, static_cast<EdListEditData*>(edit), parent, modal));
    const EdListFormOpener opener = Openers()[list];
    if (!form && opener) form = opener(edit, parent, modal);
    if (!form) return nullptr;
    list->Send(ELMSG_SET_FORM_TITLE, view, form);
    list->Send(ELMSG_INIT_EDIT_FORM, view, form);
    list->Send(ELMSG_REPOSITION_FORM, view, form);
    list->Send(ELMSG_ADJUST_FORM_FOR_EDIT, view, form);
    return form;
}

}  // namespace

std::int64_t EdListEditProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                            short objectId, std::int64_t lData1, std::int64_t lData2) {
    Edit& edit = *EditOf(form);
    CAbstractEdListElement& element = *edit.owned;
    switch (event) {
        case formCreated:
            edit.form = form;
            return 0;
        case formAttached:
            element.AdviseNotificationLists();
            return 0;
        case formEditStarts:
            return BeginChange(edit) ? 0 : 1;
        case formFieldEntered:
            return element.FormValidateField(form, objectId, ListData::Pointer<void>(lData2), 0);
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
            element.UnadviseNotificationLists();
            element.FormClose(form);
            return 0;
        case formDestroyed:
            element.FormDestroy(form);
            edit.list->Send(ELMSG_EDIT_FORM_DESTROYED, edit.view, form);
            EndEdit(&edit);
            return 0;
        default:
            return 0;
    }
}

bool EdListElementAcquireLock(CAbstractEdListElement* element, int kind, FormWinTag* form, short,
                              LockReturnInfoType* info) {
    LockReturnInfoType unasked;
    LockReturnInfoType& answer = info ? *info : unasked;
    const auto shown = std::find_if(Edits().begin(), Edits().end(), [&](const auto& edit) {
        return edit->form && edit->element == element;
    });
    const bool isShown = shown != Edits().end();
    const bool mayStartOver = !isShown && !element->IsDirty();
    const auto acquire = [&] { return EdListElementAcquireLockNoMsg(element, kind, 0, &answer); };
    if (acquire()) return true;
    if (answer.status == LockReturnInfoType::changed) {
        if (mayStartOver && acquire()) return true;
        if (isShown) {
            element->FeatureSpecialSetup();
            ShowRecord(**shown);
        }
    }
    EdListTellWhyLocked(answer, element->GetList(), form);
    return false;
}

void EdListTellWhyLocked(const LockReturnInfoType& info, EdListTag* list, FormWinTag* form) {
    if (IsServerMode(true)) return;
    switch (info.status) {
        case LockReturnInfoType::changed:
            new DelayedEdListItemChangedMsg(form, list);
            break;
        case LockReturnInfoType::deleted:
            new DelayedEdListDeleteNCloseMsg(form, list);
            break;
        default:
            if (const Util::Status failure = GetLockFailure(); failure.Failed()) {
                new DelayedWarnMsg(failure.GetMessage().c_str());
            } else {
                new DelayedEdListInUseMsg(WhoHasTheLock(info), list, 0);
            }
    }
}

FormWinTag* EdListDoEdit(EdListTag* list, short view, int recNum, FormWinTag* parent,
                         const CAbstractEdListElement* above) {
    for (const auto& open : Edits()) {
        if (recNum > 0 && open->list == list && open->owned->GetRecNum() == recNum) {
            ChooseWindow(open->form);
            return open->form;
        }
    }
    Edit* edit = StartEdit(list, view, recNum);
    if (edit && above) edit->owned->SetParent(*above, CBFunctor0());
    FormWinTag* form = edit ? OpenForm(edit, parent, false) : nullptr;
    if (edit && !form) EndEdit(edit);
    return form;
}

long EdListMaybeAddNewItem(CAbstractEdListElement* element, EdListTag* list, short view, short,
                           FormWinTag* parent, const char* text,
                           const CAbstractEdListElement* above, EdListAddNewMiscData* context) {
    char listTitle[256] = "";
    list->Send(ELMSG_GET_LIST_TITLE, view, listTitle);
    Util::TString title, question;
    title.FormatPositional(Util::TString(GetOVWinInstance(), engineTexts, 14), text);
    question.FormatPositional(Util::TString(GetOVWinInstance(), engineTexts, 15), text, listTitle);
    if (!OVConfirmMsgO(title.c_str(), question.c_str())) return 0;
    if (list->Send(ELMSG_EDITS_ITSELF, view, newElementIsMade)) {
        list->Send(ELMSG_ADD_ELEMENT, view, parent, element, text);
        return element->IsValid() || element->StringToItem(text, searchExact, view);
    }
    return EdListSetupItem(element, list, view, parent, text, above, context);
}

long EdListSetupItem(CAbstractEdListElement* element, EdListTag* list, short view,
                     FormWinTag* parent, const char* text, const CAbstractEdListElement* above,
                     EdListAddNewMiscData* context) {
    Edit* edit = StartEdit(list, view, 0);
    if (!edit) return 0;
    int saved = 0;
    edit->saved = &saved;
    // The element may write its own form of the name back.
    std::string typed(text);
    typed.resize(std::max(typed.size() + 1, longestTypedName));
    if (!edit->element->SetupOrvaAdd(typed.data(), view, ListData(above), context)) {
        EndEdit(edit);
        return 0;
    }
    if (FormWinTag* form = OpenForm(edit, parent, true)) {
        FormWinRun(form);
    } else {
        // What was typed is all that can be said of an element of a list without a form.
        Save(*edit);
        EndEdit(edit);
    }
    element->SetRecNum(saved);
    return saved > 0;
}

CAbstractEdListElement* EdListGetFormElement(const FormWinTag* form) {
    const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(form));
    return edit ? edit->element : nullptr;
}

void EdListSetFormOpener(EdListTag* list, EdListFormOpener opener) { Openers()[list] = opener; }

bool EdListIsEditForm(const FormWinTag* form) {
    return std::ranges::any_of(Edits(), [&](const auto& open) { return open->form == form; });
}

std::vector<FormWinTag*> EdListGetEditForms(const EdListTag* list) {
    std::vector<FormWinTag*> forms;
    for (const auto& open : Edits()) {
        if (open->list == list && open->form) forms.push_back(open->form);
    }
    return forms;
}

void EdListHandleReturn(ResultCode result, CAbstractEdListElement* element, FormWinTag* form) {
    char text[1024] = "";
    Util::TString help;
    short focus = 0;
    if (!element->GetErrorStringForResult(result, text, help, focus)) {
        GetIndStringC(GetOVWinInstance(), engineTexts, 4, text);
    }
    if (*text) OVWarnMsgO(text);
    if (form && focus != 0) FormWinSelectObj(form, focus, 0);
}

void CAbstractEdListElement::OnValidateFieldFailed(short object, FormObjTag*, ResultCode result,
                                                   FormWinTag* form) {
    EdListHandleReturn(result, this, form);
    if (form) FormWinSelectObj(form, object, 0);
}

bool CAbstractEdListElement::IsEditDataDirty(void*) {
    if (!IsDirty()) return false;
    const CAbstractEdListElement* before = GetOldEditData();
    return !before || !before->HasDiskData() || !(*GetRefDataPtr() == *before->GetRefDataPtr());
}

void DelayedEdListInUseMsg::ProcessMsg() {
    Util::TString text;
    text.FormatPositional(
        Util::TString(GetOVWinInstance(), engineTexts, m_holder.empty() ? 21 : 20),
        m_holder.c_str());
    OVWarnMsgO(text.c_str());
}

void DelayedEdListItemChangedMsg::ProcessMsg() {
    OVWarnMsgO(Util::TString(GetOVWinInstance(), engineTexts, 22).c_str());
}

void DelayedEdListDeleteNCloseMsg::ProcessMsg() {
    OVWarnMsgO(Util::TString(GetOVWinInstance(), engineTexts, 23).c_str());
    const auto& open = FormWinGetOpen();
    if (std::find(open.begin(), open.end(), m_form) != open.end()) {
        FormWinClose(m_form, saveNothing, 0);
    }
}
