// Messages and signals about one object of a form.
#pragma once

#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"

// An action message. Who chooses no action is led to the object.
inline int FormWinActionMsg(HINSTANCE module, FormWinTag* form, short object, int number,
                            const char* helpAnchor) {
    const int action = OVActionMessageWithHelpO(module, number, helpAnchor);
    if (action == 0) FormWinSelectObj(form, object, 0);
    return action;
}

// A warning from a string list, after which the person is led to the object.
inline void FormWinWarnMsg(FormWinTag* form, short object, int list, int entry) {
    OVWarnMsgO(Text(list, entry).c_str());
    FormWinSelectObj(form, object, 0);
}

// Whether what a person is entering may be left. A field takes no value that it refuses, so only
// the row of a table can be amiss.
inline bool FormMgrValidateCurObj(FormWinTag* form) { return form->ValidateTables(); }
