#include "platform/toolbench/single_user.h"

#include <utility>

#include "platform/filewarden/active_file.h"
#include "platform/filewarden/file_alone.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/pending_warnings.h"
#include "platform/formsmith/screen.h"
#include "platform/rollbook/refusals.h"

void ASingleUserOnlyFeature::ShowSUOLockFailureMessage(int feature) {
    MU_SUOnlyMessage(feature).ShowMessage();
}

void ASingleUserOnlyFeature::Explain(int feature, char* text, std::size_t size) {
    MU_SUOnlyMessage(feature).ShowMessage();
    if (!GetScreen()) text[LastUnseenMessage().copy(text, size - 1)] = 0;
}

// The users are counted after the lock is taken, and whoever joins them looks for the lock after he
// is counted. So of two who come at once, at least one gives way.
bool ASingleUserOnlyFeature::AcquireLock(int feature, Refusal refusal) {
    DBMgr::Locks* locks = FileLocks();
    if (!m_isLocked) m_isLocked = locks && locks->Acquire(DBMgr::fileAloneLock, nullptr);
    if (m_isLocked && !MultiUserMode()) {
        m_timesAlone += !std::exchange(m_isAlone, true);
        return true;
    }
    const bool isNoted = m_isLocked || !locks || locks->GetStatus().Succeeded();
    m_failure = isNoted ? Refuse(::Refusal::needsFileAlone) : locks->GetStatus();
    ReleaseLock();
    if (refusal == silent) return false;
    if (isNoted) {
        ShowSUOLockFailureMessage(feature);
    } else {
        OVWarnMsgO(m_failure.GetMessage().c_str());
    }
    return false;
}

void ASingleUserOnlyFeature::ReleaseLock() {
    if (m_isLocked && FileLocks()) FileLocks()->Release(DBMgr::fileAloneLock);
    m_isLocked = false;
    m_timesAlone -= std::exchange(m_isAlone, false);
}
