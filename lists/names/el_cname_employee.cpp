// The data that only an employee has: its two blocks, its histories of compensation and leave, and
// the rules of its dates.
#include <new>

#include "frame/refused_setters.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/el_name.h"
#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dates.h"
#include "platform/wagelink/employee_rules.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/payroll.h"

namespace {

// Looks after the part of a name that only employees have. NameType changes the histories by
// position, while CName reaches the same data in its loaded record: ReadEmployeeData demands both
// blocks, and EditEmployeeData is the way to change them. An edited leave waits in latestLeave
// until UpdateEmployeeLeaveHistory carries it into the history. EmpNameRemerge composes the names
// of the employees anew in one transaction. The remaining functions judge dates and put the
// employee's status into words.
template <class Entry>
ResultCode Insert(std::vector<Entry>& history, long index) {
    // An index equal to the size is allowed and appends: with three entries, 3 adds a fourth and 4
    // is refused. Remove stops one earlier, since it needs an entry that exists.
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
    // The upper bound keeps the size in bytes within PTRDIFF_MAX. Null comes back for a count of
    // 0, for one that is too large and when memory runs out; otherwise the caller owns the array
    // and frees it with delete[].
    const bool isPossible = count > 0 && count <= PTRDIFF_MAX / sizeof(Entry);
    return isPossible ? new (std::nothrow) Entry[count] : nullptr;
}

template <class Entry>
Entry* FirstOf(std::vector<Entry>& history) {
    // An empty vector may return a pointer that is not null from data(), so emptiness is tested
    // here. The pointer lasts only until the history grows, shrinks or is replaced.
    return history.empty() ? nullptr : history.data();
}

// Earnings are compared in their order and by pay item and amount. The same items in another order
// count as a change, whereas a different limit alone does not.
bool EarnsTheSame(const CPayrollEmployee& a, const CPayrollEmployee& b) {
    return std::strcmp(a.GetHrJobTitle(), b.GetHrJobTitle()) == 0 &&
           std::ranges::equal(a.Payroll().earnings, b.Payroll().earnings,
                              [](const CEmpPayItem& one, const CEmpPayItem& other) {
                                  return one.payItem == other.payItem && one.amount == other.amount;
                              });
}

Util::Status Remerge(int recNum) {
    CName employee(recNum, featurePlain);
    std::string composed = ComposeEmployeeName(employee);
    // Nothing to compose, or a name that is already right, counts as success and leaves the record
    // unlocked and unwritten.
    if (composed.empty() || composed == employee.GetName()) return {};
    if (CName other(featurePlain); FindDuplicateName(employee, &other, composed.data())) {
        return {ListResult::nameExists, "\"" + std::string(employee.GetName()) +
                                            "\" would be called like \"" + other.GetName() + "\"."};
    }
    const ElementWriteLock lock(employee);
    if (!lock) return ExplainRefusedLock();
    const ResultCode result = employee.SetName(composed.c_str());
    if (Result::Failed(result)) return Refuse(result);
    if (employee.WriteToDisk()) return {};
    // The new name is already set in the element when writing fails, so it is dropped again before
    // the failure is reported.
    employee.DropChanges();
    return {Result::fail, CName::LastFailure()};
}

}  // namespace

std::string ComposeEmployeeName(const CName& employee) {
    char composed[LN_NAME + 1];
    NameMerge(composed, employee.GetFirst(), employee.GetMi(), employee.GetLast(),
              PrefGetPrefHandle()->GetSortEmpByLastName());
    const std::string_view name = composed;
    // Blanks are cut from both ends: " Ann Lee " has end 8 and its first letter at 1, which leaves
    // "Ann Lee". If there are only blanks, npos + 1 wraps round to 0, and min keeps the second
    // substr from starting beyond the end, so the result is empty.
    const std::size_t end = name.find_last_not_of(' ') + 1;
    return std::string(name.substr(0, end).substr(std::min(name.find_first_not_of(' '), end)));
}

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
    // The previous array is gone even if null is returned, so its owner must not use it again. A
    // negative count is raised to 0 first, because as a size_t it would become huge.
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
    // The mark is cleared even if the history holds no leave, so latestLeave counts as unedited
    // after this call in either case.
    leaveEdited = 0;
    if (const HRHistLeaveType* latest = FindLatestLeave(employee.histLeave)) {
        latestLeave.CopyHRHistLeaveData(*latest);
    }
}

// The view's first change may give its name another record than this one.
ResultCode NameType::UpdateEmployeeLeaveHistory(CPayrollEmployee* view) {
    if (!leaveEdited) return Result::ok;
    // The edited leave is copied because the setters below work through the view and may change
    // what latestLeave holds.
    const HRHistLeaveType edited = latestLeave;
    const HRHistLeaveType* stored = FindLatestLeave(employee.histLeave);
    // The start date decides whether this is the same leave. With a latest leave from 3 March, an
    // edited one from 3 March changes that entry, while one from 10 March adds another. Without a
    // start date an entry is always added.
    const bool isSame =
        stored && edited.startDate != NullDate && stored->startDate == edited.startDate;
    const long id = isSame ? stored->id : view->AddHistLeave();
    // AddHistLeave returns either an identifier or, when negative, a result code. The start date
    // is then set first, and if it is refused the update ends with leaveEdited still set in this
    // record.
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
    // The type is asked first, so other names cause no reading from disk. Callers may dereference
    // both blocks of what they get, but the pointer leads into the loaded record and should not be
    // kept across an edit.
    if (!IsEmployee() || !ReadFromDisk()) return nullptr;
    const EmployeeData& data = Loaded()->employee;
    return data.payroll && data.hr ? &data : nullptr;
}

ResultCode CName::EditEmployeeData(const std::function<void(EmployeeData&)>& edit) {
    // The change is made in the record that Edit passes in, which need not be the one that an
    // earlier pointer leads to. Whether the data can be read is settled before Edit starts.
    return Edit([&](NameType& record) { edit(record.employee); },
                ReadEmployeeData() ? Result::ok : Result::fail);
}

// Unlike ReadEmployeeData, this and the three getters below never read from disk; they give null
// if no record is loaded.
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
    // The block is copied into the lambda because payroll may point into this name's own record,
    // which the edit may replace. It must not be null.
    EditEmployeeData([copy = *payroll](EmployeeData& data) { data.payroll = copy; });
}

void CName::SetEmployeeDefaults() {
    CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    // The template comes first, since the setters after it replace some of its values, and the
    // time card setting is worked out from the state it has filled in.
    employee.FillFromEmpTemplate();
    GetWorkspace().usedEmployeeTemplate = true;
    employee.SetHireDate(GetSystemDate());
    employee.SetTimeCardEmployee(employee.GetTimeCardState() == EmpType::usesTimeCards);
    employee.SetHrTargetBonus(noAmount);
    employee.SetHrCompEffectiveDate(GetSystemDate());
}

void CName::UpdateCompensationHistory(const CName& before, bool isNew) {
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    // A new employee with earnings gets an entry even if nothing differs from before, so that the
    // history begins with the first pay.
    if (!EarnsTheSame(CPayrollEmployee::DownCast(before), employee) ||
        (isNew && employee.GetNumEarnings() > 0)) {
        EditEmployeeData(NoteEarnings);
    }
}

void CName::ConvertOtherNameStringToEmployeeNameString() {
    // The name is split only if all three parts are empty, so a part that was already entered is
    // not overwritten. All three setters run before TakenOrTold judges their results, and a
    // refusal leaves the whole name as it was.
    if (!*GetFirst() && !*GetMi() && !*GetLast()) {
        char first[sizeof(NameFields::first)], middle[sizeof(NameFields::mi)],
            last[sizeof(NameFields::last)];
        NameSplit(GetName(), first, middle, last);
        if (!TakenOrTold(*this, {SetFirst(first), SetMi(middle), SetLast(last)})) return;
    }
    const std::string composed = ComposeEmployeeName(*this);
    if (!composed.empty()) TakenOrTold(*this, {SetName(composed.c_str())});
}

Util::Status EmpNameRemerge() {
    constexpr int renaming = 14;
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()"))
        return {Result::fail, "Others have the company file open."};
    // The record numbers are gathered first, so that no name is changed while the list is still
    // being walked.
    std::vector<int> employees;
    AnyElement<CName>(OvEnumerations::NAME_EMPLOYEE + 1, [&](const CName& each) {
        employees.push_back(each.GetRecNum());
        return false;
    });
    if (employees.empty()) return {};

    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    DoWorking(GetOVWinInstance(), static_cast<int>(employees.size()), Strings::working, renaming,
              1);
    for (std::size_t next = 0; next < employees.size() && status.Succeeded(); ++next) {
        status = Remerge(employees[next]);
        Percent(1);
    }
    EndWorking();
    // The first failure ends the loop, and the transaction is then left without a commit, together
    // with the names already changed in it. EndWorking is reached either way.
    return status.Succeeded() ? transaction.Commit() : status;
}

// Somebody may be an employee only so as to be a sales rep.
bool CName::IsNonEmployee() const {
    using namespace OvEnumerations;
    if (!IsEmployee()) return IsValid() && (GetType() == NAME_VENDOR || GetType() == NAME_OTHER);
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    if (employee.GetEmployeeType() == CPayrollEmployee::owner) return true;
    if (!FindAssociatedSalesRep(nullptr)) return false;
    // Without integrated payroll, being a sales rep is enough. With it, the time status must also
    // be known and be something other than using time cards.
    return !PayrollIsIntegrated() ||
           (!EmpTimeStatusUnknown(employee) && !EmpUsesTimeCards(employee));
}

// Its dates.

ResultCode CName::ValidateDobAndCheckIfInFuture(const DateType32& born, long& errorCode) const {
    constexpr long noDate = 7015, notBornYet = 7016;
    // The comparison is strict, so today as a date of birth gives notBornYet, as a later date
    // does. errorCode is written only on failure.
    if (LegalDate(born) && born < GetSystemDate()) return Result::ok;
    errorCode = LegalDate(born) ? notBornYet : noDate;
    return Result::fail;
}

unsigned char CName::ValidateHireDate(const DateType32& hired) {
    return IsEmployee() && PSRestrictEmployeeHireReleaseDates(
                               hired, CPayrollEmployee::DownCast(*this).GetReleaseDate());
}

unsigned char CName::ValidateReleaseDate(const DateType32& released) {
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    // True means here that the date is refused, since a failed check of either state gives true.
    // The two checks of leave dates below use true for acceptance.
    return IsEmployee() && (PSRestrictEmployeeHireReleaseDates(employee.GetHireDate(), released) ||
                            Result::Failed(PSRestrictExcludedStates(employee.GetStateLived())) ||
                            Result::Failed(PSRestrictExcludedStates(employee.GetStateWorked())));
}

unsigned char CName::ValidateOrigHireDate(const DateType32& firstHired) {
    if (IsEmployee()) {
        HrWarnEmployeeHireOrigHireDates(CPayrollEmployee::DownCast(*this).GetHireDate(),
                                        firstHired);
    }
    // The original hire date can bring up a warning but is never refused.
    return false;
}

bool CName::ValidateLeaveStartDate(const DateType32& start) {
    if (!ReadEmployeeData()) return false;
    const HRHistLeaveType& leave = Loaded()->latestLeave;
    // The start may fall on the day of the return but not after it, and the expected return binds
    // it too. Both are taken from latestLeave, the copy being edited, and not from the history.
    if (start <= leave.returnDate && start <= leave.expectedReturnDate) return true;
    HrWarnEmployeeLeaveDates(start, leave.returnDate);
    return false;
}

bool CName::ValidateLeaveReturnDate(const DateType32& back) {
    if (!ReadEmployeeData()) return false;
    const DateType32 start = Loaded()->latestLeave.startDate;
    if (back >= start) return true;
    HrWarnEmployeeLeaveDates(start, back);
    return false;
}

// What its form says of it.

std::string GetEmployeeStatusText(const CPayrollEmployee& employee) {
    constexpr int hasLeft = 1, onLeave = 2, onLeaveUntil = 3;
    const DateType32 today = GetSystemDate();
    const auto hasCome = [&](DateType32 date) { return date != NullDate && date <= today; };
    // Having left goes before any leave. A last day that is still ahead does not count yet.
    if (const DateType32 last = employee.GetHrLastDateWorked(); hasCome(last)) {
        return Text(Strings::employees, hasLeft, DateToString(last));
    }
    const long leave = employee.GetMostCurrentHistLeave();
    DateType32 back = employee.GetHistLeaveReturnDate(leave);
    // A leave counts from its first day and is over on the day of the return. A return date that
    // gets past this line is either empty or still ahead.
    if (!hasCome(employee.GetHistLeaveStartDate(leave)) || hasCome(back)) return "";
    if (back == NullDate) back = employee.GetHistLeaveExpectedReturnDate(leave);
    // If today is 10 May and no return is entered, an expected return on 20 May is named in the
    // text, while one on 5 May has passed and only the leave itself is stated.
    return back >= today ? Text(Strings::employees, onLeaveUntil, DateToString(back))
                         : Text(Strings::employees, onLeave);
}

void SetEmployeeStatusText(FormWinTag* form, const CPayrollEmployee* employee) {
    constexpr short statusLabel = 1327;
    FormWinSetObjTitle(form, statusLabel, GetEmployeeStatusText(*employee).c_str());
}
