#include "platform/wagetools/payroll_lock.h"

#include <utility>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/types.h"
#include "platform/wagedepot/payroll_texts.h"

namespace {

constexpr int payrollFeature = 41, payrollIsLocked = 1936;
constexpr DBMgr::LockKey payrollLock{DBMgr::LockKind::feature, payrollFeature};

}  // namespace

bool OVPLock::LockFeature(LockReturnInfoType* info, bool) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    m_isLocked = m_isLocked || (file && file->GetLocks().Acquire(payrollLock, nullptr));
    if (!m_isLocked && file && file->GetLocks().GetStatus().Succeeded()) {
        file->GetLocks().ExplainRefusal(
            {Result::fail, Text(Strings::payrollRefusals, payrollIsLocked)});
    }
    if (info) *info = {m_isLocked ? LockReturnInfoType::granted : LockReturnInfoType::inUse};
    return m_isLocked;
}

void OVPLock::UnlockFeature() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (std::exchange(m_isLocked, false) && file) file->GetLocks().Release(payrollLock);
}
