/*
 * Takes and gives back the file's lock on a feature, and words the warnings about what is in use.
 * A CFeatureLock holds at most one feature at a time, and none when there are no file locks. The
 * warnings that name a holder go through NameLockHolder.
 */
#include "platform/rollbook/feature_lock.h"

#include "platform/filewarden/active_file.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/list_locks.h"

namespace {

constexpr int lockTexts = 3132;
// The values are text numbers, so their order matters: featureInUse is 2 and transactionInUse 3.
enum LockText { anotherUser = 1, featureInUse, transactionInUse };

DBMgr::LockKey KeyOf(int feature) { return {DBMgr::LockKind::feature, feature}; }

}  // namespace

std::string NameLockHolder(const std::string& holder) {
    return holder.empty() ? Text(lockTexts, anotherUser) : holder;
}

bool CFeatureLock::AcquireLock(LockReturnInfoType* info, HINSTANCE, int feature, int) {
    // A lock from an earlier call goes first, since m_feature remembers just one and Unlock
    // releases by it.
    Unlock();
    m_feature = feature;
    m_isLocked = FileLocks() && FileLocks()->Acquire(KeyOf(feature), nullptr);
    if (info) *info = {m_isLocked ? LockReturnInfoType::granted : LockReturnInfoType::inUse};
    return m_isLocked;
}

void CFeatureLock::Unlock() {
    if (m_isLocked && FileLocks()) FileLocks()->Release(KeyOf(m_feature));
    m_isLocked = false;
}

void MU_FeatureLockMsg(int feature, int message) {
    const Util::Status failure = GetLockFailure();
    const std::string holder = FileLocks() ? FileLocks()->HeldByOther(KeyOf(feature)) : "";
    // A known holder takes precedence over the failure, whose message appears just when nobody can
    // be named.
    std::string text = holder.empty() && failure.Failed()
                           ? failure.GetMessage()
                           : Text(lockTexts, featureInUse, NameLockHolder(holder));
    if (message) text += " " + OVMessage(message).GetText();
    OVWarnMsgO(text.c_str());
}

void MU_TxInTblInUseMsg(int) { OVWarnMsgO(Text(lockTexts, transactionInUse).c_str()); }

void MU_EdListInUseMsg(const std::string& holder, const std::string& what, int message, int title) {
    OVWarnMsgWithHelpO(Text(lockTexts, title).c_str(),
                       Text(lockTexts, message, NameLockHolder(holder), what).c_str(), "");
}
