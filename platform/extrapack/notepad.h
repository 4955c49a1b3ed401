// The free notes that people keep about an element of a list.
#pragma once

#include "platform/rollbook/element_ref.h"
#include "platform/toolbench/db_record.h"

// Each list has a file of its own for them.
inline DBRecord NotepadRecord(const ElementRef& element) {
    constexpr int firstFile = 0x10000;
    return DBRecord(firstFile + element.GetEdListType(), element.GetRecNum());
}
inline Util::Status NotepadDelete(const ElementRef& element) {
    return NotepadRecord(element).Delete();
}

class FormWinTag;

inline constexpr std::size_t noteTextSize = 4097;

// Lets a person read and change the notes of an element that is in the file. An element has one
// note here, so `noteId` chooses nothing.
void Notepad(FormWinTag* parent, const CAbstractEdListElement& element, int noteId = -1);

// Inside the transaction that writes them. A list that marks elements with notes does it now; a
// refusal undoes everything.
struct ApproveDataNotes {
    ElementRef m_element;
    bool m_hasNotes;
};
