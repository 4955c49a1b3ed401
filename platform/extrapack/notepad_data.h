// All notes of an element at once, for whoever keeps them while the element is away.
#pragma once

#include <string>

#include "platform/extrapack/notepad.h"

struct NotepadDataType {
    std::string bytes;
};

// False, and the notes are empty, when there are none.
inline bool NotepadRead(NotepadDataType& notes, const ElementRef& element) {
    notes.bytes.clear();
    return NotepadRecord(element).Read(notes.bytes);
}
inline Util::Status NotepadWrite(const NotepadDataType& notes, const ElementRef& element) {
    return notes.bytes.empty() ? NotepadDelete(element) : NotepadRecord(element).Write(notes.bytes);
}
