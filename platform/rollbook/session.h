// The lists while a company file is open.
#pragma once

#include "platform/basekit/status.h"

// Readies the lists of the company file that was just opened; records of an older version are
// brought up to date first.
Util::Status EdListOpenLists();
// Gives the lists of a new company file the elements that every company starts with.
Util::Status EdListCreateDefaults();
// Closes forms and windows without saving and forgets what was kept of the lists.
void EdListCloseLists();
