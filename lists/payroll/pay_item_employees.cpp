#include "lists/payroll/pay_item_employees.h"

#include "lists/names/el_cname.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"

namespace {

constexpr short employeeView = OvEnumerations::NAME_EMPLOYEE + 1;

Util::Status Change(CName& name, const std::function<void(EmpType&)>& change) {
    if (!name.ReadFromDisk()) return Refuse(Refusal::unreadable);
    CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
    EmpType changed = employee.Payroll();
    change(changed);
    if (changed == employee.Payroll()) return {};
    const ElementWriteLock lock(name);
    if (!lock) return ExplainRefusedLock();
    const ResultCode result = employee.EditPayroll([&](EmpType& payroll) { payroll = changed; });
    if (Result::Failed(result)) return Refuse(result);
    return name.WriteToDisk() ? Util::Status() : name.GetLastFailure(Refusal::restNotSaved);
}

}  // namespace

bool AnyEmployee(const std::function<bool(const EmpType&)>& test, bool onlyActive) {
    return AnyElement<CName>(employeeView, [&](const CName& name) {
        return !(onlyActive && name.GetIsHidden()) &&
               test(CPayrollEmployee::DownCast(name).Payroll());
    });
}

bool AnyEmployeeUses(const PayItemKey& item) {
    return AnyEmployee([&](const EmpType& payroll) { return PayItemInUse(payroll, item); });
}

int CountEmployees() { return EdListGetTot(GetNameListPtr(), employeeView); }

Util::Status ChangeEmployees(const std::function<void(EmpType&)>& change) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Failed()) return status;
    AnyElement<CName>(employeeView, [&](CName& name) {
        status = Change(name, change);
        return status.Failed();
    });
    return status.Succeeded() ? transaction.Commit() : status;
}
