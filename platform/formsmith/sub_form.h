// Forms inside a form. A sub-form is an object of the kind "subform": its binding names the
// procedure that binds the sub-form's own objects, when it is told to (subFormSetUp), and that gets
// their events. The page of a tab can be a sub-form too, see tabs.h.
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

// Has the sub-form show anew what its objects stand for.
inline void SubFormRefresh(FormMgrTag* subForm) { subForm->Send(subFormRefresh); }

// Sets up what is inside a sub-form or on a tab; that stays empty when the procedure fails.
void OpenSubForm(FormObjTag& place, SubFormProcedure procedure, void* data, void* refCon);
// Sets up the sub-forms of a form, and the tab in front of each strip.
void OpenSubForms(FormMgrTag& form);
