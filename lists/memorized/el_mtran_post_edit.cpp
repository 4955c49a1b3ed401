/*
 * Moves a memorized transaction on to its next date once the transaction made from it is saved.
 * The handler keeps its own copy of the element, locks it through AcquireWriteLock, and leaves the
 * change to MTransMoveOn.
 */
#include "lists/memorized/el_mtran_post_edit.h"

#include "platform/rollbook/feature_lock.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/refusals.h"

// An element of its own, so that no other one has moved on when the save is undone.
Util::Status MTransMoveOn(int recNum, LockReturnInfoType* info) {
    CMTrans memorized(recNum, featurePlain);
    const ElementWriteLock lock(memorized, info);
    // Comes before the test of the lock, so that a deleted element counts as success and not as a
    // refusal.
    if (memorized.IsGone()) return {};
    if (!lock) return ExplainRefusedLock();
    memorized.CalcNextDate(memorized.GetFreq());
    return memorized.WriteToDisk(writeUserFields | writeInternalFields)
               ? Util::Status()
               : CMTrans::GetLastFailure(Refusal::restNotSaved);
}

MTransPostEdit::MTransPostEdit(TEditTag* buffer, int type, const CMTrans* memorized)
    : PostEditHandler(buffer, type), m_memorized(*memorized) {}

std::unique_ptr<PostEditHandler> MTransPostEdit::Clone(TEditTag* buffer) const {
    return std::make_unique<MTransPostEdit>(buffer, m_type, &m_memorized);
}

Util::Status MTransPostEdit::AfterSave() { return MTransMoveOn(m_memorized.GetRecNum()); }

bool MTransPostEdit::AcquireWriteLock() {
    LockReturnInfoType info;
    if (m_memorized.IsGone() || m_memorized.AcquireWriteLock(&info)) return true;
    // A deleted element has no date to move on, so the save may proceed. A changed one is still
    // refused, but is flagged and reported by a delayed message.
    if (info.status == LockReturnInfoType::deleted) return true;
    if (info.status == LockReturnInfoType::changed) {
        m_isChangedElsewhere = true;
        new DelayedEdListItemChangedMsg(nullptr, GetMTransListPtr());
    }
    return false;
}

void DelayedMTransInUseMsg::ProcessMsg() {
    constexpr int elementKinds = 14322, memorizedTransaction = 2, message = 120, title = 139;
    MU_EdListInUseMsg(WhoHasTheLock(m_refused), Text(elementKinds, memorizedTransaction), message,
                      title);
}
