// The module that carries the texts of the payroll.
#pragma once

#include "platform/frontdesk/main_window.h"

// They are built into the same library as those of the main window.
inline HINSTANCE GetOVPInstance() { return GetOVWinInstance(); }
