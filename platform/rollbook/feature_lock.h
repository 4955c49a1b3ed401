// Features of the application that one user at a time may run, and what the others are told when
// somebody is at it.
#pragma once

#include <string>

#include "platform/rollbook/types.h"
#include "platform/windows/handles.h"

// Gives its lock back when it goes.
class CFeatureLock {
  public:
    CFeatureLock() = default;
    CFeatureLock(const CFeatureLock&) = delete;
    CFeatureLock& operator=(const CFeatureLock&) = delete;
    ~CFeatureLock() { Unlock(); }

    // `info` may be null.
    bool AcquireLock(LockReturnInfoType* info, HINSTANCE, int feature, int = 0);
    bool IsLocked() const { return m_isLocked; }
    void Unlock();

  private:
    int m_feature = 0;
    bool m_isLocked = false;
};

// As the start of a sentence, also when the lock has just been given back and `holder` is empty.
std::string NameLockHolder(const std::string& holder);
// Says who runs the feature. `message` is the number of a message that says what follows from it,
// or 0.
void MU_FeatureLockMsg(int feature, int message = 0);
// Another user works on a transaction that is needed.
void MU_TxInTblInUseMsg(int kind);
// `holder` is the answer of WhoHasTheLock and `what` names the element; the other two are numbers
// of texts in feature_lock.toml.
void MU_EdListInUseMsg(const std::string& holder, const std::string& what, int message, int title);
