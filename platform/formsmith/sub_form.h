// Forms inside a form. A sub-form is an object with data tag 58: its binding names the procedure
// that binds the sub-form's own objects, when it is told to (subFormSetUp). A strip of tabs is an
// object with tag 80, followed by one object of the kind "tab" for each; the page of a tab is a
// sub-form too, and is set up when a person first turns to it.
//
//     [form.100]
//     objects = [{id = 117, tag = 58}]
//     [form.101]
//     objects = [
//         {id = 121, tag = 80},
//         {id = 122, kind = "tab", caption = "General"},
//         {id = 123, kind = "tab", caption = "Bank Feed Settings"},
//     ]
#pragma once

#include "platform/formsmith/form.h"

// Fills a sub-form with the objects of a definition and binds them. False, with a line in the log,
// when they don't match.
bool SubFormSetOffsets(FormMgrTag* subForm, HINSTANCE module, short formId, short layout,
                       const std::vector<FormBinding>& bindings);

// The reference value that the sub-form's binding gave.
inline void* SubFormGetRefCon(const FormMgrTag* subForm) { return subForm->refCon; }
inline void* SubFormGetRefConFromFormMgr(const FormMgrTag* subForm) { return subForm->refCon; }
// What is inside an object; null when nothing is.
inline FormMgrTag* SubFormGetFormMgrHandle(const FormObjTag* object) {
    return object ? object->content.get() : nullptr;
}
// The form that a sub-form belongs to.
inline FormWinTag* FormWinHandleFromWindow(const FormMgrTag* subForm) { return &subForm->window; }

// Brings a tab to the front. False when it is disabled, hidden or none of the strip's.
bool FOSubTabSetActiveTab(FormObjTag* tabs, short tab, int);

// Sets up the sub-forms of a form, and the tab in front of each strip.
void OpenSubForms(FormMgrTag& form);
