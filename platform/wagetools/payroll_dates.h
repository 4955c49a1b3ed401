// The application's overview of the coming paydays. It is told when employees have changed their
// schedules, and then asks the lists anew.
#pragma once

#include "platform/filewarden/company_file.h"
#include "platform/toolbench/notify.h"

struct CNotifyDataPayrollDatesChanged {};

class CPayrollDates {
  public:
    // Null while no company file is open.
    static CPayrollDates* GetPayrollDates() {
        static CPayrollDates dates;
        return DBMgr::DBManager::GetActiveFileMgr() ? &dates : nullptr;
    }
    void Refresh() { CNotify<CNotifyDataPayrollDatesChanged>::NotifyAll({}); }
};
