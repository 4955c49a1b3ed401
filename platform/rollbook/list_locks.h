// Locks on whole lists, and who holds the lock that was refused.
#pragma once

#include <string>

#include "platform/rollbook/types.h"

class EdListTag;

// Refused while another user edits an element of the list. Taken before the locks of the list's
// elements and given back after them.
bool EdListLockList(LockReturnInfoType* info, EdListTag* list);
void EdListReleaseLockList(EdListTag* list);

// The user who holds the lock that `info` was refused; empty when it has been given back.
std::string WhoHasTheLock(const LockReturnInfoType& info);
