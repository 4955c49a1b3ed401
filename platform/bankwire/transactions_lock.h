// Keeps the application from sending and receiving while transactions for the bank are entered.
#pragma once

#include "platform/bankwire/online_accounts.h"

// Gives back what it took when it goes; a lock that the user had before stays.
class OnlineLockInProgress {
  public:
    OnlineLockInProgress() = default;
    OnlineLockInProgress(const OnlineLockInProgress&) = delete;
    OnlineLockInProgress& operator=(const OnlineLockInProgress&) = delete;
    ~OnlineLockInProgress() {
        if (m_isTaken) OLBLockMgr::UnlockContext(OLBLockMgr::transactions);
    }

    // Whether the user has the lock now.
    bool Acquire() {
        if (OLBLockMgr::IsLocked()) return true;
        return m_isTaken = OLBLockMgr::LockForContext(OLBLockMgr::transactions, 0);
    }

  private:
    bool m_isTaken = false;
};
