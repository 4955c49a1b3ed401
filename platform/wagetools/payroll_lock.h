// One user at a time changes what paychecks are calculated from. Within a program any number of
// these objects can hold the lock; each gives it back when it goes, and a copy starts without it.
#pragma once

struct LockReturnInfoType;

class OVPLock {
  public:
    OVPLock() = default;
    OVPLock(const OVPLock&) {}
    OVPLock& operator=(const OVPLock&) { return *this; }
    ~OVPLock() { UnlockFeature(); }

    // `info` may be null. The lock is always exclusive, whatever is asked for.
    bool LockFeature(LockReturnInfoType* info, bool exclusive);
    void UnlockFeature();
    bool IsLocked() const;

  private:
    // In which company file, see DBManager::CountOpenings; 0 while it isn't locked.
    int m_lockedIn = 0;
};
