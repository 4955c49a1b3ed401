// The notes about a name. It has one at most, which is therefore its preferred one.
#pragma once

#include "platform/extrapack/notepad.h"

namespace DBCustomerNotes {

struct DBCustomerNotesMgmt {
    // False, with an empty text and the id as it was, for a name without a note.
    static bool LoadPreferred(char (&text)[noteTextSize], int name, int& noteId) {
        std::string note;
        const bool found = NotepadRecord(ElementRef(OvEnumerations::EL_NAME, name)).Read(note);
        text[found ? note.copy(text, noteTextSize - 1) : 0] = 0;
        if (found) noteId = name;
        return found;
    }
};

}  // namespace DBCustomerNotes
