// While a program holds this lock, no other one can open the company file.
#pragma once

#include "platform/filewarden/locks.h"

namespace DBMgr {

// No feature of the application has a negative number.
inline constexpr LockKey fileAloneLock{LockKind::feature, -1};

}  // namespace DBMgr
