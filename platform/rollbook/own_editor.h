// A list may answer ELMSG_OPEN_EDIT_FORM without a form: it lets a person edit the element in its
// own way, saves it itself, and says so in the flags of the edit data.
#pragma once

class EdListTag;

// As EdListDoEdit. Whether the form is open, or the list has dealt with the element.
bool EdListEditInAnyWay(EdListTag* list, short view, int recNum);
// The same, over the front form, and it returns when the form is closed. A record that is being
// edited already keeps the form that it has.
bool EdListEditModally(EdListTag* list, short view, int recNum);
