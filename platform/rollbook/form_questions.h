// What a screen that can draw more than a terminal asks a list about an open edit form. A list
// that has nothing to say answers zeros and empty texts.
#pragma once

#include <optional>
#include <string>

#include "platform/formsmith/screen_area.h"

class FormWinTag;

struct EdListFormLook {
    // Each list has one question of its own, such as whether the form is a job's.
    bool isSub = false;
    bool showsHelperWindow = false;
    // Of a form that has areas to point at, which set of them it has.
    int kindOfAreas = 0;
};
EdListFormLook EdListGetFormLook(FormWinTag* form);

// Where the area lies that the application wants to point at; none while it isn't in front.
std::optional<RECT> EdListGetFormArea(FormWinTag* form, int area);

struct EdListObjectLook {
    int dropWidth = 0;
    short dropColumn = 0;  // where the drop-down's second column begins
    std::string toolTip;
};
EdListObjectLook EdListGetObjectLook(FormWinTag* form, short object);

// Has the form's window fit what it shows.
void EdListFitForm(FormWinTag* form);
