/*
 * Walks the employees in the name list to test, name or change their pay data. Changes to all of
 * them run in one transaction through ChangeEach, and each employee is written by ChangeEmployee
 * under a lock. LetEmployeesFollow also sends out the data before and after, which FollowedPay
 * keeps for an undo.
 */
#include "lists/payroll/pay_item_employees.h"

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/followed_pay.h"
#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"

namespace {

constexpr short onlyEmployees = OvEnumerations::NAME_EMPLOYEE + 1;

Util::Status ChangeEach(const std::function<Util::Status(CName&)>& change) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Failed()) return status;
    AnyElement<CName>(onlyEmployees, [&](CName& name) {
        status = change(name);
        Percent(1);
        // Answering true ends the walk, so the first failure stops it and the transaction is left
        // without a commit.
        return status.Failed();
    });
    return status.Succeeded() ? transaction.Commit() : status;
}

}  // namespace

bool AnyEmployee(const std::function<bool(const EmpType&)>& test, bool onlyActive) {
    return AnyElement<CName>(onlyEmployees, [&](const CName& name) {
        return !(onlyActive && name.GetIsHidden()) &&
               test(CPayrollEmployee::DownCast(name).Payroll());
    });
}

bool AnyEmployeeUses(const PayItemKey& item) {
    return AnyEmployee([&](const EmpType& payroll) { return PayItemInUse(payroll, item); });
}

int CountEmployees() { return EdListGetTot(GetNameListPtr(), onlyEmployees); }

std::string NameEmployees(const std::function<bool(const EmpType&)>& test) {
    constexpr int mostNamed = 10;
    int count = 0;
    std::string names;
    AnyElement<CName>(onlyEmployees, [&](const CName& name) {
        if (!test(CPayrollEmployee::DownCast(name).Payroll())) return false;
        // Each name follows a line break, so the text begins with one. The eleventh match adds
        // "..." instead of a name and ends the search.
        names += std::string("\n") + (++count > mostNamed ? "..." : name.GetName());
        return count > mostNamed;
    });
    return names;
}

// `change` can run twice, on a copy and then in the real edit, so it must not add up anything
// outside the data it gets.
Util::Status ChangeEmployee(CName& name, const std::function<void(EmployeeData&)>& change) {
    const EmployeeData* stored = name.ReadEmployeeData();
    if (!stored) return Refuse(Refusal::unreadable);
    EmployeeData changed = *stored;
    change(changed);
    // Employees who come out the same need neither lock nor write.
    if (changed == *stored) return {};
    const ElementWriteLock lock(name);
    if (!lock) return ExplainRefusedLock();
    // Others may have changed the employee before the lock was granted.
    const ResultCode result = name.EditEmployeeData(change);
    if (Result::Failed(result)) return Refuse(result);
    return name.WriteToDisk() ? Util::Status() : name.GetLastFailure(Refusal::restNotSaved);
}

Util::Status ChangeEmployees(const std::function<void(EmpType&)>& change) {
    return ChangeEach([&](CName& name) {
        return ChangeEmployee(name, [&](EmployeeData& data) { change(*data.payroll); });
    });
}

Util::Status LetEmployeesFollow(const CCPayItem& item,
                                const std::function<void(EmpType&)>& change) {
    return ChangeEach([&](CName& name) {
        EmployeeData before, after;
        const Util::Status status = ChangeEmployee(name, [&](EmployeeData& data) {
            // Both copies are taken anew on each run, so the notice tells of the last run and not
            // of the trial.
            before = data;
            change(*data.payroll);
            if (data.payroll->earnings != before.payroll->earnings) NoteEarnings(data);
            after = data;
        });
        if (status.Succeeded() && !(after == before)) {
            // Sent before the commit. The notice refers to local data, so listeners must copy what
            // they want to keep.
            CNotify<CNotifyDataPayFollowed>::NotifyAll({item, name.GetRecNum(), before, after});
        }
        return status;
    });
}
