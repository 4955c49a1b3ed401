// What a list's own commands and rules ask of its edit forms.
#pragma once

#include "platform/rollbook/edit_form.h"

// Opens the form as EdListDoEdit does. Its edit state begins from the caller's, see InitEditState.
FormWinTag* EdListDoEditFrom(EdListTag* list, short view, int recNum, void* editState);

// Gets the form's record for the user, as before the first change in a field. False, and the person
// is told why, when that is refused.
inline bool EdListUILock(FormWinTag* form) { return form->Send(formEditStarts) == 0; }
