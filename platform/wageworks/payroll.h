// Whether the company pays its employees with the application.
#pragma once

#include "platform/choicebook/prefs.h"

inline bool PayrollIsIntegrated() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->GetUsePayroll();
}
