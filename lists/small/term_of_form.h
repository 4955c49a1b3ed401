// The terms that an edit form holds.
#pragma once

#include "lists/small/el_cterm.h"
#include "platform/rollbook/edit_form.h"

// Null for the form of another list.
inline CTerm* GetTermFromFormWin(const FormWinTag* form) {
    return dynamic_cast<CTerm*>(EdListGetFormElement(form));
}
