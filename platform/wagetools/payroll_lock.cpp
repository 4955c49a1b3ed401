#include "platform/wagetools/payroll_lock.h"

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/feature_lock.h"
#include "platform/wagedepot/payroll_texts.h"

namespace {

constexpr int payrollFeature = 41, payrollIsLocked = 1936;
constexpr DBMgr::LockKey payrollLock{DBMgr::LockKind::feature, payrollFeature};

}  // namespace

bool OVPLock::IsLocked() const {
    return m_lockedIn != 0 && m_lockedIn == DBMgr::DBManager::CountOpenings();
}

bool OVPLock::LockFeature(LockReturnInfoType* info, bool) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!IsLocked() && file) {
        std::string holder;
        if (file->GetLocks().Acquire(payrollLock, &holder)) {
            m_lockedIn = DBMgr::DBManager::CountOpenings();
        } else if (file->GetLocks().GetStatus().Succeeded()) {
            file->GetLocks().ExplainRefusal(
                {Result::fail,
                 Text(Strings::payrollRefusals, payrollIsLocked, NameLockHolder(holder))});
        }
    }
    if (info) *info = {IsLocked() ? LockReturnInfoType::granted : LockReturnInfoType::inUse};
    return IsLocked();
}

void OVPLock::UnlockFeature() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (IsLocked() && file) file->GetLocks().Release(payrollLock);
    m_lockedIn = 0;
}
