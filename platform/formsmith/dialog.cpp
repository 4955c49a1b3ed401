#include "platform/formsmith/dialog.h"

#include <utility>

short Dialog::RunModal(HINSTANCE module, short formId, FormWinTag* parent,
                       const std::vector<FormBinding>& bindings) {
    short button = buttonCancel;
    FormWinCreate(module, formId, Procedure, nullptr, 0, parent, 0, 0, this, true, &button,
                  bindings);
    return button;
}

FormWinTag* Dialog::OpenModeless(HINSTANCE module, short formId, FormWinTag* parent,
                                 const std::vector<FormBinding>& bindings) {
    std::unique_ptr<Dialog> self(this);
    FormWinTag* form = FormWinCreate(module, formId, Procedure, nullptr, 0, parent, 0, 0, this,
                                     false, nullptr, bindings);
    if (form) m_self = std::move(self);
    return form;
}

std::int64_t Dialog::Procedure(FormWinTag* form, FormEventType event, FormObjTag* object,
                               short objectId, std::int64_t lData1, std::int64_t lData2) {
    auto* dialog = static_cast<Dialog*>(FormWinGetRefCon(form));
    if (!dialog) return 0;
    switch (event) {
        case formCreated:
            dialog->m_form = form;
            return 0;
        case formReady:
            dialog->OnReady();
            FormMgrRefresh(form, 1);
            return 0;
        case formEditStarts:
            return !dialog->CanEdit();
        case formFieldEntered:
            return !dialog->OnEntered(objectId, reinterpret_cast<const void*>(lData2));
        case formFieldRefused:
            dialog->OnRefused(objectId, static_cast<ResultCode>(lData1));
            return 0;
        case formDataChanged:
            dialog->OnChanged(objectId);
            return 0;
        case formClicked:
            return dialog->OnClicked(objectId);
        case formSave:
            return !dialog->OnSave();
        case formIsDirty:
            return dialog->IsDirty();
        case formCommand:
            return !dialog->AllowsCommand(static_cast<int>(lData1));
        case formDrawObject:
            dialog->OnDraw(*object, *reinterpret_cast<std::string*>(lData1));
            return 0;
        case formDestroyed: {
            const std::unique_ptr<Dialog> modeless = std::move(dialog->m_self);
            dialog->OnClosed();
            dialog->m_form = nullptr;
            return 0;
        }
        default:
            return dialog->OnEvent(event, object, lData1, lData2);
    }
}
