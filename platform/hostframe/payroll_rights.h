// Whether the current user may see what employees earn, and their social security numbers.
#pragma once

#include "platform/hostframe/permissions.h"

inline bool PasswordShowPayrollData() { return PasswordShowPayrollTrans(TVIEW_PAYCHECK); }
