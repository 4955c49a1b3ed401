#include "platform/extrapack/notepad.h"

#include "platform/filewarden/company_file.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"
#include "platform/toolbench/approve.h"

namespace {

constexpr short notepadForm = 1070, notesField = 1;

struct NotepadDialog final : Dialog {
    explicit NotepadDialog(const CAbstractEdListElement& about) : element(about) {
        NotepadRecord(element).Read(stored);
        notes = stored;
    }
    void OnReady() override {
        FormWinSetTitle(m_form, (m_form->title + ": " + element.GetName()).c_str());
    }
    bool IsDirty() override { return notes != stored; }
    bool OnSave() override {
        const Util::Status status = IsDirty() ? Write() : Util::Status();
        if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
        return status.Succeeded();
    }
    Util::Status Write() const {
        DBMgr::DMTransactionHelper transaction;
        if (transaction.GetStatus().Failed()) return transaction.GetStatus();
        Util::Status status =
            notes.empty() ? NotepadDelete(element) : NotepadRecord(element).Write(notes);
        const ApproveDataNotes change{element, !notes.empty()};
        if (status.Succeeded()) status = Approve<ApproveDataNotes>::ApproveAll(&change);
        return status.Succeeded() ? transaction.Commit() : status;
    }

    const CAbstractEdListElement& element;
    std::string stored, notes;
};

}  // namespace

void Notepad(FormWinTag* parent, const CAbstractEdListElement& element, int) {
    if (element.IsNew()) return;
    NotepadDialog dialog(element);
    dialog.RunModal(GetOVWinInstance(), notepadForm, parent, {{notesField, &dialog.notes}});
}
