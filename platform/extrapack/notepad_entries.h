// The notes of an element that has several of them, as items have. They are numbered from 1, in the
// order in which they were begun, and are stored together.
#pragma once

#include "platform/extrapack/notepad_data.h"

// The entry that a person sees first. Behind the last one it is a new one.
struct NotepadEntry {
    int number = 1;
};

// 0 when the element has no notes.
int NotepadGetLastEntry(const ElementRef& element);

void Notepad(FormWinTag* parent, const CAbstractEdListElement& element, NotepadEntry entry);

// For an element that isn't in the file yet: it keeps the notes, and writes them when it is saved.
void Notepad(FormWinTag* parent, const CAbstractEdListElement& element, NotepadDataType& kept);
