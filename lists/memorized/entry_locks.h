// While memorized transactions are entered, no other user changes them or the stock at the sites.
#pragma once

#include <vector>

#include "frame/registry.h"
#include "platform/rollbook/feature_lock.h"
#include "platform/rollbook/list_locks.h"

class EntryListLocks {
  public:
    EntryListLocks() = default;
    EntryListLocks(const EntryListLocks&) = delete;
    EntryListLocks& operator=(const EntryListLocks&) = delete;
    ~EntryListLocks() { Release(); }

    // False when the entry can't go on, which the person is told after the current operation.
    // Without `isNeeded` it goes on without the lock of a list that another user holds.
    bool Acquire(bool isNeeded) {
        for (EdListTag* list : {GetMTransListPtr(), GetItemSiteListPtr()}) {
            LockReturnInfoType info;
            if (EdListLockList(&info, list)) m_locked.push_back(list);
            if (info.status == LockReturnInfoType::changed) {
                new DelayedEdListChangedMsg(list);
                return false;
            }
            if (info.status == LockReturnInfoType::inUse && isNeeded) {
                EdListTellWhyLocked(info, list, nullptr);
                return false;
            }
        }
        return true;
    }

    void Release() {
        for (; !m_locked.empty(); m_locked.pop_back()) EdListReleaseLockList(m_locked.back());
    }

  private:
    std::vector<EdListTag*> m_locked;
};
