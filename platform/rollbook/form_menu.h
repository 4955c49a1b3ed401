// The application's Edit menu while an edit form is in front: the form's element says what applies,
// and carries out what is chosen.
#pragma once

class FormWinTag;
class MenuInfo;

// The menu as it is for the form. Nothing is enabled for a form that edits no element.
const MenuInfo& EdListGetFormMenu(FormWinTag* form);
// False when the command doesn't apply, or nobody has carried it out.
bool EdListDoFormCommand(FormWinTag* form, int command);
