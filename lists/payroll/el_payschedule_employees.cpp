// Pay schedules and their employees: who is on one, who follows a changed frequency, and who is
// offered a new schedule.
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpayschedule.h"
#include "lists/payroll/el_payschedule.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/wagetools/payroll_dates.h"
#include "platform/wageworks/payroll_employee.h"

using namespace OvEnumerations;

namespace {

// Views of the name list count the types from 1, so the view is the type plus 1.
constexpr short onlyEmployees = NAME_EMPLOYEE + 1;

// Entries of Strings::refusals.
enum {
    confirmTitle = 1,
    changesEmployees = 1715,
    assignQuestion = 1723,
    assignTitle = 1724,
    nobodyToAssign = 1725,
    assigned = 1726,
    assignAgain = 1727,
};

// The position in the array plus 1 is the entry in the text table: PAY_DAILY gives 1 and
// PAY_MONTHLY gives 5. The array must therefore keep the table's order. A frequency that isn't in
// it is named like every other week, entry 3.
std::string NameOf(OVPPayPeriod frequency) {
    constexpr int names = 10120, everyOtherWeek = 3;
    constexpr OVPPayPeriod byEntry[] = {PAY_DAILY,         PAY_WEEKLY,  PAY_EVERY_OTHER_WEEK,
                                        PAY_TWICE_A_MONTH, PAY_MONTHLY, PAY_QUARTERLY,
                                        PAY_YEARLY};
    const auto found = std::ranges::find(byEntry, frequency);
    return Text(
        names, found == std::end(byEntry) ? everyOtherWeek : static_cast<int>(found - byEntry) + 1);
}

Util::Status ChangeEmployee(CName& name,
                            const std::function<ResultCode(CPayrollEmployee)>& change) {
    // Held until the function returns, so that the change and its saving happen under one lock.
    const ElementWriteLock lock(name);
    if (!lock) {
        Util::Ops::Log(Util::Ops::hardError,
                       "ERROR: Unexpected condition encountered when locking EE object to update "
                       "pay frequency (pay period).");
        return ExplainRefusedLock();
    }
    // The employee is a view of the same name, so what the change sets is saved by writing the
    // name. An empty status means success.
    if (!Result::Failed(change(CPayrollEmployee::DownCast(name))) && name.WriteToDisk()) return {};
    // After a refused change or a failed save the name must not keep half of it, as a later save
    // could write it out.
    name.DropChanges();
    return CName::GetLastFailure(Refusal::restNotSaved);
}

// Asks a second time, and says what skipping means.
class AssignPayScheduleDialog final : public Dialog {
  public:
    static bool Ask(const std::string& frequency) {
        AssignPayScheduleDialog dialog;
        dialog.m_frequency = frequency;
        // Leaving the dialog by any way other than the assign button counts as skipping.
        return dialog.RunModal(GetOVListsInstance(), form, nullptr) == assignButton;
    }

  private:
    static constexpr short form = 1775;
    enum Object : short { explanation = 1776, assignButton = 1777, skipButton = 1778 };

    void OnReady() override {
        // Puts the frequency into the text, which is why Ask sets it before it runs the dialog.
        FormWinSetObjTitle(m_form, explanation,
                           Text(Strings::refusals, assignAgain, m_frequency).c_str());
        Show(m_form, false, buttonOK);
    }
    FormClickReturnType OnClicked(short object) override {
        // Both buttons close the dialog in the same way; Ask tells them apart by the object that
        // RunModal returns.
        return object == assignButton || object == skipButton ? clickSaveAndClose : clickGoOn;
    }

    std::string m_frequency;
};

// Answers how many got it.
int AssignToThoseWithout(const CPaySchedule& schedule) {
    int count = 0;
    CName name(featurePlain);
    // Each step of the iterator loads the next visible employee into name, so the loop works on
    // that one object throughout.
    EdListViewIter employees(GetNameListPtr(), onlyEmployees, withoutHidden, &name);
    const auto assign = [&](CPayrollEmployee employee) {
        return employee.SetPaySchedule(schedule);
    };
    for (bool more = employees.First(); more; more = employees.Next()) {
        const CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
        // Record number 0 means that the employee has no schedule. Those who have one keep it, and
        // those paid at another frequency are left out.
        if (employee.GetPaySchedule().GetRecNum() == 0 &&
            employee.GetPayPeriod() == schedule.GetPayFrequency()) {
            const Util::Status status = ChangeEmployee(name, assign);
            // One failure doesn't stop the rest: it is logged, adds 0 to the count, and the loop
            // goes on.
            status.LogFailure();
            count += status.Succeeded();
        }
    }
    return count;
}

}  // namespace

// A schedule that is still new has no record that an employee could name, so the search is spared.
// Deleting asks with the hidden employees, hiding without them.
bool CPaySchedule::HasEmployees(EdListHideType which) const {
    const auto counts = [&](const CName& name) {
        return which == withHidden || !name.GetIsHidden();
    };
    return IsNotNew() && AnyNaming<CName>(*this, counts);
}

ResultCode CPaySchedule::ValidateIsHidden(unsigned char hidden) {
    return hidden && HasEmployees(withoutHidden) ? PayScheduleResult::hasEmployees
                                                 : SmallListElement::ValidateIsHidden(hidden);
}

ResultCode CPaySchedule::SetPayFrequency(OVPPayPeriod frequency, CBFunctor0 sender) {
    // The order matters: the lock is checked before the user is asked anything, and the question
    // appears only when the frequency differs and somebody is on the schedule.
    if (!MayChange()) return ListResult::noWriteLock;
    if (frequency == GetPayFrequency() || !HasEmployees(withHidden) ||
        OVConfirmMsgO(Text(Strings::refusals, confirmTitle).c_str(),
                      Text(Strings::refusals, changesEmployees, GetName()).c_str())) {
        return WritePayFrequency(frequency, sender);
    }
    // After a refusal the form still shows the rejected choice, so the open forms are refreshed
    // from the unchanged schedule. Declining is no failure, hence ok.
    for (FormWinTag* form : EdListGetEditForms(GetList())) FormMgrRefresh(form, 1);
    return Result::ok;
}

// How often a lost schedule paid is told by those who are on it. They would follow another
// frequency at its next save.
void CPaySchedule::InitRebuildRecord() {
    Record* record = IsNotNew() ? Writable() : nullptr;
    if (!record) return;
    // The search serves as a loop here. It ends at the first employee with a frequency, whose
    // value is taken; PAY_PERIOD_NONE makes it go on to the next.
    AnyNaming<CName>(*this, [&](const CName& name) {
        const auto frequency =
            static_cast<OVPPayPeriod>(CPayrollEmployee::DownCast(name).GetPayPeriod());
        if (frequency != PAY_PERIOD_NONE) record->payFrequency = frequency;
        return frequency != PAY_PERIOD_NONE;
    });
}

void ScanEmployeesForPaySchedule(CPaySchedule& schedule) {
    // Lets AutomaticPayrollAssignment use these notes without a second scan.
    schedule.SetFlagsAlreadyDone(true);
    const auto isOnIt = [&](const CName& name) {
        const CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
        const int its = employee.GetPaySchedule().GetRecNum();
        // The test for 0 keeps employees without a schedule from matching a schedule that has no
        // number yet.
        if (its != 0 && its == schedule.GetRecNum()) return true;
        schedule.SetEmployeesExist(true);
        if (its != 0) return false;
        // Despite its name, this is set as soon as one employee without any schedule turns up.
        // AutomaticPayrollAssignment reads it in that sense.
        schedule.SetAllEmployeesAssigned(true);
        if (employee.GetPayPeriod() == schedule.GetPayFrequency()) schedule.SetMatchFrequency(true);
        return false;
    };
    // The scan stops at the first employee on the schedule, so the other notes may then be
    // incomplete. That does no harm, because nothing is offered once the payroll isn't new.
    if (AnyElement<CName>(onlyEmployees, isOnIt)) schedule.SetNewPayroll(false);
}

void UpdatePayPeriodOfEmployees(const CPaySchedule& schedule) {
    std::vector<int> employees;
    // The record numbers are gathered before anything is changed. If that fails, nobody is touched
    // and the database is told of the failure.
    if (const auto status = GetNaming(*GetNameListPtr(), schedule, employees); status.Failed()) {
        ActiveDatabase().Doom(status);
        return;
    }
    const OVPPayPeriod frequency = schedule.GetPayFrequency();
    for (const int recNum : employees) {
        CName name(recNum, featurePlain);
        // Spares employees who already have the frequency a lock and a save.
        if (CPayrollEmployee::DownCast(name).GetPayPeriod() == frequency) continue;
        const Util::Status status = ChangeEmployee(
            name, [&](CPayrollEmployee employee) { return employee.SetPayPeriod(frequency); });
        // Who has changed the frequency was told that those of the employees change too.
        if (status.Failed()) return ActiveDatabase().Doom(status);
    }
}

int AutomaticPayrollAssignment(CPaySchedule& schedule) {
    // Only a visible schedule whose form was closed with OK goes further.
    if (schedule.GetIsHidden() || !schedule.GetOkClicked()) return 0;
    if (!schedule.GetFlagsAlreadyDone()) ScanEmployeesForPaySchedule(schedule);
    if (!schedule.GetNewPayroll()) return 0;
    // True when the scan met nobody outside the schedule, or nobody without one. The message needs
    // a name to mention, but the answer is 1 either way.
    if (!schedule.GetEmployeesExist() || !schedule.GetAllEmployeesAssigned()) {
        if (*schedule.GetName()) {
            OVInfoMsgO(Text(Strings::refusals, nobodyToAssign, schedule.GetName()).c_str());
        }
        return 1;
    }
    if (!schedule.GetMatchFrequency()) return 0;
    const std::string frequency = NameOf(schedule.GetPayFrequency());
    // A yes to the first question skips the dialog. A no leads to it, and only a second refusal
    // gives up the assignment.
    if (!OVConfirmMsgO(Text(Strings::refusals, assignTitle).c_str(),
                       Text(Strings::refusals, assignQuestion, frequency).c_str()) &&
        !AssignPayScheduleDialog::Ask(frequency)) {
        return 0;
    }
    const int count = AssignToThoseWithout(schedule);
    if (count == 0) return 0;
    OVInfoMsgO(
        Text(Strings::refusals, assigned, std::to_string(count), schedule.GetName()).c_str());
    // An open window of payroll dates would still show the state before the assignment.
    if (CPayrollDates* dates = CPayrollDates::GetPayrollDates()) dates->Refresh();
    return 0;
}
