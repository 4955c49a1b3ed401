// The data that only an employee has: its two blocks, and its histories of compensation and leave.
#include <new>

#include "lists/names/el_cname_workspace.h"
#include "platform/frontdesk/texts.h"
#include "platform/toolbench/dates.h"

namespace {

template <class Entry>
ResultCode Insert(std::vector<Entry>& history, long index) {
    if (index < 0 || index > std::ssize(history)) return EmployeeResult::noSuchEntry;
    if (history.size() >= Entry::most) return Entry::full;
    history.emplace(history.begin() + index);
    return Result::ok;
}

template <class Entry>
ResultCode Remove(std::vector<Entry>& history, long index) {
    if (index < 0 || index >= std::ssize(history)) return EmployeeResult::noSuchEntry;
    history.erase(history.begin() + index);
    return Result::ok;
}

template <class Entry>
Entry* NewArray(std::size_t count) {
    const bool isPossible = count > 0 && count <= PTRDIFF_MAX / sizeof(Entry);
    return isPossible ? new (std::nothrow) Entry[count] : nullptr;
}

template <class Entry>
Entry* FirstOf(std::vector<Entry>& history) {
    return history.empty() ? nullptr : history.data();
}

bool EarnsTheSame(const CPayrollEmployee& a, const CPayrollEmployee& b) {
    return std::strcmp(a.GetHrJobTitle(), b.GetHrJobTitle()) == 0 &&
           std::ranges::equal(a.Payroll().earnings, b.Payroll().earnings,
                              [](const CEmpPayItem& one, const CEmpPayItem& other) {
                                  return one.payItem == other.payItem && one.amount == other.amount;
                              });
}

}  // namespace

// The record.

ResultCode NameType::InsertHistCompElement(long index) { return Insert(employee.histComp, index); }
ResultCode NameType::InsertHistLeaveElement(long index) {
    return Insert(employee.histLeave, index);
}
ResultCode NameType::DeleteHistCompElement(long index) { return Remove(employee.histComp, index); }
ResultCode NameType::DeleteHistLeaveElement(long index) {
    return Remove(employee.histLeave, index);
}

HRHistCompType* NameType::AllocHistCompArray(std::size_t count) {
    return NewArray<HRHistCompType>(count);
}
HRHistLeaveType* NameType::AllocHistLeaveArray(std::size_t count) {
    return NewArray<HRHistLeaveType>(count);
}
void* NameType::AutoAllocHistCompArray(int count, HRHistCompType* previous) {
    delete[] previous;
    return AllocHistCompArray(std::max(count, 0));
}
void* NameType::AutoAllocHistLeaveArray(int count, HRHistLeaveType* previous) {
    delete[] previous;
    return AllocHistLeaveArray(std::max(count, 0));
}
void NameType::CopyHistComps(HRHistCompType* to, const HRHistCompType* from, int count) {
    std::copy_n(from, count, to);
}
void NameType::CopyHistLeaves(HRHistLeaveType* to, const HRHistLeaveType* from, int count) {
    std::copy_n(from, count, to);
}

void NameType::UpdateLatestLeaveData() {
    leaveEdited = 0;
    if (const HRHistLeaveType* latest = FindLatestLeave(employee.histLeave)) {
        latestLeave.CopyHRHistLeaveData(*latest);
    }
}

// The view's first change may give its name another record than this one.
ResultCode NameType::UpdateEmployeeLeaveHistory(CPayrollEmployee* view) {
    if (!leaveEdited) return Result::ok;
    const HRHistLeaveType edited = latestLeave;
    const HRHistLeaveType* stored = FindLatestLeave(employee.histLeave);
    const bool isSame =
        stored && edited.startDate != NullDate && stored->startDate == edited.startDate;
    const long id = isSame ? stored->id : view->AddHistLeave();
    if (id < 0) return static_cast<ResultCode>(id);
    const ResultCode result = view->SetHistLeaveStartDate(edited.startDate, id);
    if (Result::Failed(result)) return result;
    view->SetHistLeaveExpectedReturnDate(edited.expectedReturnDate, id);
    view->SetHistLeaveReturnDate(edited.returnDate, id);
    view->SetHistLeaveType(edited.type, id);
    view->SetHistLeaveReason(edited.reason, id);
    view->SetHistPaidLeave(edited.paid, id);
    UpdateLatestLeaveData();
    return Result::ok;
}

// The element.

const EmployeeData* CName::ReadEmployeeData() const {
    if (!IsEmployee() || !ReadFromDisk()) return nullptr;
    const EmployeeData& data = Loaded()->employee;
    return data.payroll && data.hr ? &data : nullptr;
}

ResultCode CName::EditEmployeeData(const std::function<void(EmployeeData&)>& edit) {
    return Edit([&](NameType& record) { edit(record.employee); },
                ReadEmployeeData() ? Result::ok : Result::fail);
}

EmpType* CName::GetEmpDataPtr() const {
    return Loaded() && Loaded()->employee.payroll ? &*Loaded()->employee.payroll : nullptr;
}

HREmpType* CName::GetHREmpDataPtr() const {
    return Loaded() && Loaded()->employee.hr ? &*Loaded()->employee.hr : nullptr;
}

HRHistCompType* CName::GetHistCompDataPtr() const {
    return Loaded() ? FirstOf(Loaded()->employee.histComp) : nullptr;
}

HRHistLeaveType* CName::GetHistLeaveDataPtr() const {
    return Loaded() ? FirstOf(Loaded()->employee.histLeave) : nullptr;
}

void CName::CopyEmpDataFrom(const EmpType* payroll) {
    if (!Util::Ops::Verify(GetEmpDataPtr(), "this->GetEmpDataPtr()!=0")) return;
    EditEmployeeData([copy = *payroll](EmployeeData& data) { data.payroll = copy; });
}

void CName::SetEmployeeDefaults() {
    CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    employee.FillFromEmpTemplate();
    GetWorkspace().usedEmployeeTemplate = true;
    employee.SetHireDate(GetSystemDate());
    employee.SetTimeCardEmployee(employee.GetTimeCardState() == EmpType::usesTimeCards);
    employee.SetHrTargetBonus(noAmount);
    employee.SetHrCompEffectiveDate(GetSystemDate());
}

// What was earned until now ended yesterday, unless it began only today.
void CName::UpdateCompensationHistory(const CName& before, bool isNew) {
    CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    if (EarnsTheSame(CPayrollEmployee::DownCast(before), employee) &&
        !(isNew && employee.GetNumEarnings() > 0)) {
        return;
    }
    const DateType32 today = GetSystemDate();
    for (const HRHistCompType& entry : std::vector(employee.GetHistComps())) {
        if (entry.effectiveDate == today) {
            employee.DeleteHistComp(entry.id);
        } else if (entry.endDate == NullDate) {
            employee.SetHistCompEndDate(DateAdd(today, -1), entry.id);
        }
    }
    for (const CEmpPayItem& earnings : std::vector(employee.Payroll().earnings)) {
        HRHistCompType entry;
        entry.effectiveDate = today;
        StoreText(entry.jobTitle, employee.GetHrJobTitle());
        entry.payItem = earnings.payItem;
        entry.amount = earnings.amount;
        if (Result::Failed(employee.AddHistComp(entry))) {
            Util::Ops::Log(Util::Ops::error, "An employee's compensation history is full.");
        }
    }
    employee.SetHrCompEffectiveDate(today);
}

std::string GetEmployeeStatusText(const CPayrollEmployee& employee) {
    constexpr int texts = 14440, hasLeft = 1, onLeave = 2, onLeaveUntil = 3;
    const DateType32 today = GetSystemDate();
    const auto hasCome = [&](DateType32 date) { return date != NullDate && date <= today; };
    if (const DateType32 last = employee.GetHrLastDateWorked(); hasCome(last)) {
        return Text(texts, hasLeft, DateToString(last));
    }
    const long leave = employee.GetMostCurrentHistLeave();
    DateType32 back = employee.GetHistLeaveReturnDate(leave);
    if (!hasCome(employee.GetHistLeaveStartDate(leave)) || hasCome(back)) return "";
    if (back == NullDate) back = employee.GetHistLeaveExpectedReturnDate(leave);
    return back >= today ? Text(texts, onLeaveUntil, DateToString(back)) : Text(texts, onLeave);
}

void SetEmployeeStatusText(FormWinTag* form, const CPayrollEmployee* employee) {
    constexpr short statusLabel = 1327;
    FormWinSetObjTitle(form, statusLabel, GetEmployeeStatusText(*employee).c_str());
}
