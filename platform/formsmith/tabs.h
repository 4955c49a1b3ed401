// Strips of tabs. A strip is an object of the kind "tabs", followed by one of the kind "tab" for
// each. A tab names the definition of its `page`, whose objects are bound with those of the form
// and send their events to the form's procedure; several forms can share a page:
//
//     [form.1050]
//     objects = [
//         {id = 1200, kind = "tabs"},
//         {id = 1201, kind = "tab", caption = "A&ddress Info", page = 1051},
//         {id = 1238, kind = "tab", caption = "&Payment Settings", page = 1052},
//     ]
//
// The page of a tab that names none is a sub-form (sub_form.h): it is set up when a person first
// turns to it, by the procedure that the strip's binding gives for it.
//
// All of these pass over a null strip, and a tab that isn't the strip's.
#pragma once

#include "platform/formsmith/form.h"

// Brings a tab to the front. False when it is disabled or hidden, or the strip's procedure refuses.
bool FOTabSetActiveTab(FormObjTag* tabs, short tab, int);
inline bool FOSubTabSetActiveTab(FormObjTag* tabs, short tab, int redraws) {
    return FOTabSetActiveTab(tabs, tab, redraws);
}
// 0 when none is in front.
short FOTabGetActiveTab(const FormObjTag* tabs);
// Brings the first tab that can be there to the front, unless one is.
void FOTabActivateAny(FormObjTag* tabs);

void FOTabEnableTab(FormObjTag* tabs, short tab);
void FOTabDisableTab(FormObjTag* tabs, short tab);
// When the tab was in front, another one takes its place.
void FOTabRemoveTab(FormObjTag* tabs, short tab, int);

// For an object on a page, in front or not.
void FOTabShowObj(FormObjTag* tabs, short tab, short object);
void FOTabHideObj(FormObjTag* tabs, short tab, short object);
void FOTabRefreshObj(FormObjTag* tabs, short tab, short object);
