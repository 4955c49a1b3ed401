// Before PrefsChange writes a change, it asks everybody whose data depend on a preference. They
// derive from Approve<ApprovePrefsChange>, and refuse in words for the user. They are asked inside
// the transaction that writes the change, so they don't ask the user anything. The lists are up to
// date by then.
#pragma once

#include "platform/choicebook/prefs.h"
#include "platform/toolbench/approve.h"

struct ApprovePrefsChange {
    const PrefsTag& before;
    const PrefsTag& after;
};
