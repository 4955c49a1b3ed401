// While somebody chooses memorized transactions and enters them, no other user changes them.
//
// Where they take from the stock, the list of items by site is locked too, but only when nothing is
// left to be asked: no other user can save an item meanwhile.
#pragma once

#include "frame/registry.h"
#include "platform/rollbook/list_locks.h"

class MemorizedListLock {
  public:
    MemorizedListLock() : m_isGranted(EdListLockList(nullptr, GetMTransListPtr())) {}
    ~MemorizedListLock() {
        if (m_isGranted) EdListReleaseLockList(GetMTransListPtr());
    }
    MemorizedListLock(const MemorizedListLock&) = delete;
    MemorizedListLock& operator=(const MemorizedListLock&) = delete;
    explicit operator bool() const { return m_isGranted; }

  private:
    const bool m_isGranted;
};
