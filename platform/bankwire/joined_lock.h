// Two edits of one user may need the lock of online banking at the same time. The first takes it
// for its context, the second joins it.
#pragma once

#include "platform/bankwire/online_accounts.h"

// The lock that the user holds stays until this context has given it back too. Does nothing while
// the user holds none.
void OLBLockContext(OLBLockMgr::Context context);
