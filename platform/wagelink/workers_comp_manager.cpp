#include "platform/wagelink/workers_comp_manager.h"

#include "platform/filewarden/company_file.h"
#include "platform/toolbench/date_bounds.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/stored_values.h"
#include "platform/wageworks/payroll.h"

const WorkersCompManager* WorkersCompManager::GetInstance() {
    static const WorkersCompManager manager;
    return &manager;
}

bool WorkersCompManager::IsEnabled() const { return PayrollIsIntegrated(); }

DateType32 WorkersCompManager::GetCurrentExpModRateDate() const {
    DBMgr::Statement latest = DBMgr::Prepare(
        "SELECT MAX(effective) FROM rate_histories WHERE file = ? AND effective <= ?",
        {expModFile});
    BindDate(latest, 2, GetSystemDate());
    const bool isFound = latest.Next() && !latest.IsNull(0);
    latest.GetStatus().LogFailure();
    return isFound ? GetDate(latest, 0) : LowDate;
}
