#include "platform/extrapack/notepad.h"

#include <algorithm>
#include <sstream>

#include "platform/extrapack/notepad_entries.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/pick_list.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/notifications.h"
#include "platform/toolbench/approve.h"

namespace {

constexpr short notepadForm = 1070, notesField = 1, entryField = 2;
constexpr char betweenEntries = '\x1e';

std::vector<std::string> EntriesOf(const NotepadDataType& notes) {
    std::vector<std::string> entries;
    std::istringstream bytes(notes.bytes);
    for (std::string entry; std::getline(bytes, entry, betweenEntries);) entries.push_back(entry);
    return entries;
}

Util::Status Write(const NotepadDataType& notes, const CAbstractEdListElement& element) {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    Util::Status status = NotepadWrite(notes, element);
    const ApproveDataNotes change{element, !notes.bytes.empty()};
    if (status.Succeeded()) status = Approve<ApproveDataNotes>::ApproveAll(&change);
    return status.Succeeded() ? transaction.Commit() : status;
}

// When two elements become one, the survivor has the notes of both. A failure takes the merge
// along.
class NotesFollowMerges final : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        NotepadDataType notes, moved;
        if (change->m_kind != elementMerged || change->m_isForeign || !change->m_element ||
            !change->m_survivor || !NotepadRead(moved, *change->m_element)) {
            return;
        }
        if (NotepadRead(notes, *change->m_survivor)) notes.bytes += betweenEntries;
        notes.bytes += moved.bytes;
        FailSaveOn(Write(notes, *change->m_survivor));
    }
} notesFollowMerges;

class NotepadDialog final : Dialog {
  public:
    NotepadDialog(const CAbstractEdListElement& element, NotepadDataType& notes)
        : m_element(element), m_notes(notes), m_entries(EntriesOf(notes)) {}

    void Run(FormWinTag* parent, NotepadEntry first) {
        m_chosen = m_shown = std::clamp(first.number - 1, 0, static_cast<int>(m_entries.size()));
        if (m_shown == std::ssize(m_entries)) m_entries.emplace_back();
        m_text = m_entries[m_shown];
        auto numbers = PickListNew();
        for (int entry = 0; entry < std::ssize(m_entries); ++entry) {
            PickListAddItem(numbers.get(), entry, ("Note " + std::to_string(entry + 1)).c_str());
        }
        RunModal(GetOVWinInstance(), notepadForm, parent,
                 {{notesField, &m_text}, {entryField, &m_chosen, std::move(numbers)}});
    }

  private:
    void OnReady() override {
        FormWinSetTitle(m_form, (m_form->title + ": " + m_element.GetName()).c_str());
        Show(m_form, m_entries.size() > 1, entryField);
    }
    void OnChanged(short) override {
        std::erase(m_text, betweenEntries);
        m_entries[m_shown] = m_text;
        m_text = m_entries[m_shown = m_chosen];
        FormWinRefreshObj(m_form, notesField);
    }
    bool IsDirty() override { return GetEdited().bytes != m_notes.bytes; }
    bool OnSave() override {
        if (IsDirty() && m_element.IsNotNew()) {
            if (const Util::Status status = Save(GetEdited()); status.Failed()) {
                OVWarnMsgO(status.GetMessage().c_str());
                return false;
            }
        }
        m_notes = GetEdited();
        return true;
    }

    // Another user's notes are replaced only by who has been told of them.
    Util::Status Save(const NotepadDataType& edited) {
        constexpr char overtaken[] =
            "Another user has changed these notes in the meantime. To keep theirs, cancel and open "
            "the notes again. To replace them with yours, save once more.";
        DBMgr::DMTransactionHelper transaction;
        if (transaction.GetStatus().Failed()) return transaction.GetStatus();
        NotepadDataType stored;
        NotepadRead(stored, m_element);
        const std::string opened = std::exchange(m_notes.bytes, stored.bytes);
        if (stored.bytes != opened && stored.bytes != edited.bytes) {
            return {Result::fail, overtaken};
        }
        const Util::Status status = Write(edited, m_element);
        return status.Succeeded() ? transaction.Commit() : status;
    }

    // An entry without a text is none.
    NotepadDataType GetEdited() const {
        NotepadDataType notes;
        for (const std::string& entry : m_entries) {
            if (!entry.empty() && !notes.bytes.empty()) notes.bytes += betweenEntries;
            notes.bytes += entry;
        }
        return notes;
    }

    const CAbstractEdListElement& m_element;
    NotepadDataType& m_notes;
    std::vector<std::string> m_entries;
    std::string m_text;
    int m_shown = 0, m_chosen = 0;
};

}  // namespace

int NotepadGetLastEntry(const ElementRef& element) {
    NotepadDataType notes;
    NotepadRead(notes, element);
    return static_cast<int>(EntriesOf(notes).size());
}

void Notepad(FormWinTag* parent, const CAbstractEdListElement& element, int) {
    Notepad(parent, element, NotepadEntry{});
}

void Notepad(FormWinTag* parent, const CAbstractEdListElement& element, NotepadEntry entry) {
    if (element.IsNew()) return;
    NotepadDataType notes;
    NotepadRead(notes, element);
    NotepadDialog(element, notes).Run(parent, entry);
}

void Notepad(FormWinTag* parent, const CAbstractEdListElement& element, NotepadDataType& kept) {
    NotepadDialog(element, kept).Run(parent, {});
}
