// Goes with a transaction that was opened from a memorized one, and moves that one's schedule on
// when, and only when, the transaction is saved.
#pragma once

#include "lists/memorized/el_cmtrn.h"
#include "platform/voucherforms/edit_buffer.h"

class MTransPostEdit final : public PostEditHandler {
  public:
    MTransPostEdit(TEditTag* buffer, int type, const CMTrans* memorized);
    ~MTransPostEdit() override { m_memorized.ReleaseAllLocks(); }

    std::unique_ptr<PostEditHandler> Clone(TEditTag* buffer) const override;
    Util::Status AfterSave() override;
    bool AcquireWriteLock() override;
    void ReleaseWriteLock() override { m_memorized.ReleaseAllLocks(); }

    // Whether the lock was refused because another user has changed the memorized transaction.
    bool IsChangedElsewhere() const { return m_isChangedElsewhere; }

  private:
    CMTrans m_memorized;
    bool m_isChangedElsewhere = false;
};

// Says, after the current operation, that a transaction was entered but its memorized one stays
// due, and who holds that.
class DelayedMTransInUseMsg : public AppMsg {
  public:
    explicit DelayedMTransInUseMsg(const LockReturnInfoType& refused) : m_refused(refused) {}
    void ProcessMsg() override;

  private:
    LockReturnInfoType m_refused;
};

// Moves the schedule of the stored element on by one occurrence, and writes it.
Util::Status MTransMoveOn(int recNum, LockReturnInfoType* info = nullptr);
