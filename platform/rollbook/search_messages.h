// What the engine tells a list about the search bar of its window; see messages.h for the rest.
#pragma once

#include "platform/rollbook/messages.h"

// The ElfListSubformHandler lData1, which the list has made, is to look for something else.
inline constexpr EdProcMsgType ELMSG_SEARCH_CHANGED{96};
