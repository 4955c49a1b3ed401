// The lists while a company file is open.
#pragma once

#include "platform/basekit/status.h"

class EdListTag;

// Readies the lists of the company file that was just opened; records of an older version are
// brought up to date first.
Util::Status EdListOpenLists();
// Gives the lists of a new company file the elements that every company starts with.
Util::Status EdListCreateDefaults();
// Takes over what other users have changed in a list. Subscribers hear of it after the current
// operation.
Util::Status EdListRefreshList(EdListTag* list);
// The same for all lists and the preferences.
Util::Status EdListTakeOverChanges();
// The same for all lists, between two operations: subscribers hear of it at once.
void EdListRefreshLists();
// After many changes of a list. No order is kept in the file: each is made anew, without the room
// of what was deleted, when it is next asked for.
void EdListSaveIndex(EdListTag* list, bool);
// Closes forms and windows without saving and forgets what was kept of the lists.
void EdListCloseLists();
