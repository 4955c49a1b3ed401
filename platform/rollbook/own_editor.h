// A list may answer ELMSG_OPEN_EDIT_FORM without a form: it lets a person edit the element in its
// own way, saves it itself, and says so in the flags of the edit data.
#pragma once

class EdListTag;

// As EdListDoEdit. Whether the form is open, or the list has dealt with the element.
bool EdListEditInAnyWay(EdListTag* list, short view, int recNum);
