// An employee as payroll sees it: a view of a name, through which its employee data is read and
// changed. A change is an edit of the name, and reaches the file when the name is saved. A name
// that is no employee reads as empty and refuses every change.
#pragma once

#include <functional>
#include <type_traits>

#include "platform/rollbook/element_ref.h"
#include "platform/wageworks/employee_data.h"

class FormWinTag;
template <class T, class G, class S>
class FOBinderBase;
// Of a field that names an element of any list.
using AnyElementBinder = FOBinderBase<CAbstractEdListElement, const CAbstractEdListElement&,
                                      const CAbstractEdListElement&>;

// What the element class of names offers to payroll.
class EmployeeHolder {
  public:
    // Null unless the name is an employee.
    virtual const EmployeeData* ReadEmployeeData() const = 0;
    virtual ResultCode EditEmployeeData(const std::function<void(EmployeeData&)>& edit) = 0;

  protected:
    ~EmployeeHolder() = default;
};

// GetX and SetX for a member of the block `Payroll` or `HR`. Texts that are too long are cut.
#define EMPLOYEE_FIELD(Name, Block, member)                                        \
    const auto& Get##Name() const { return Block().member; }                       \
    ResultCode Set##Name(Given<decltype(Block##Type::member)> value) {             \
        return Edit##Block([&](Block##Type& block) { Put(block.member, value); }); \
    }
#define EMPLOYEE_REFERENCE(Name, Block, member, list)                                         \
    ElementRef Get##Name() const { return ElementRef(OvEnumerations::list, Block().member); } \
    ResultCode Set##Name(const ElementRef& named) {                                           \
        if (named.GetRecNum() == newRecNum) return ListResult::parentIsNew;                   \
        return Edit##Block([&](Block##Type& block) { block.member = named.GetRecNum(); });    \
    }                                                                                         \
    ResultCode Set##Name(const CAbstractEdListElement& named) {                               \
        return named.IsUnsaved() ? ListResult::parentIsNew : Set##Name(ElementRef(named));    \
    }
// The same for the leave with that identifier.
#define LEAVE_FIELD(Name, member)                                                        \
    const auto& Get##Name(long id) const { return Leave(id).member; }                    \
    ResultCode Set##Name(Given<decltype(HRHistLeaveType::member)> value, long id) {      \
        return EditLeave(id, [&](HRHistLeaveType& leave) { Put(leave.member, value); }); \
    }

class CPayrollEmployee {
    using PayrollType = EmpType;
    using HRType = HREmpType;
    template <class Member>
    using Given = std::conditional_t<std::is_array_v<Member>, const char*, Member>;

  public:
    // The employee type of who takes no pay, but a share of the profit.
    static constexpr std::int32_t owner = 3;

    // The name outlives the view. A view of a constant name is only read.
    static CPayrollEmployee DownCast(const EmployeeHolder& name) {
        return CPayrollEmployee(const_cast<EmployeeHolder&>(name));
    }

    // Of an edit form; nothing when that edits no name.
    static std::optional<CPayrollEmployee> GetEmpFromFormWin(const FormWinTag* form);

    const EmpType& Payroll() const;
    const HREmpType& HR() const;
    ResultCode EditPayroll(const std::function<void(EmpType&)>& edit);
    ResultCode EditHR(const std::function<void(HREmpType&)>& edit);
    // From that of the preferences, without the elements that have been deleted since it was made.
    ResultCode FillFromEmpTemplate();
    // Whether nothing has been entered that the template would replace.
    bool IsUntouched() const;
    // Gives an employee that has none the next number by which the payroll service knows people.
    ResultCode SetPayrollServiceID();
    // Drops the lines of the tables of payroll items that name no item.
    void CleanTable();

    // The rules of payroll.
    static ResultCode ValidateDirDepAccnt(const DirDepAcctTag& account);
    static ResultCode ValidateLocalItems(const std::vector<CEmpLocalPayItem>& items);
    static ResultCode ValidateFederalTaxes(const EmpType& payroll);
    ResultCode ValidateTaxSetup() const;
    // The same, and a person is told what is wrong.
    ResultCode WarnIfTaxSetupIsInvalid() const;
    bool ValidateHasRequiredTaxes() const;
    // Whether the insurer of workers' compensation needs the employee's names and state.
    bool ShouldWCRestrictionApply() const { return GetWorkersCompCode().IsValid(); }

    EMPLOYEE_FIELD(PayPeriod, Payroll, payPeriod)
    EMPLOYEE_FIELD(EmployeeType, Payroll, employeeType)
    EMPLOYEE_FIELD(HireDate, Payroll, hireDate)
    EMPLOYEE_FIELD(ReleaseDate, Payroll, releaseDate)
    EMPLOYEE_FIELD(IsDeceased, Payroll, isDeceased)
    EMPLOYEE_FIELD(StateLived, Payroll, stateLived)
    EMPLOYEE_FIELD(StateWorked, Payroll, stateWorked)
    const auto& GetTimeCardEmployee() const { return Payroll().timeCardEmployee; }
    ResultCode SetTimeCardEmployee(bool usesTimeCards);
    EMPLOYEE_FIELD(TimeCardState, Payroll, timeCardState)
    EMPLOYEE_FIELD(PayrollServiceID, Payroll, payrollServiceID)
    EMPLOYEE_FIELD(ToSend, Payroll, toSend)
    EMPLOYEE_FIELD(UseDirDep, Payroll, useDirDep)
    EMPLOYEE_FIELD(Salary, Payroll, salary)
    EMPLOYEE_REFERENCE(Class, Payroll, empClass, EL_CLASS)
    EMPLOYEE_REFERENCE(WorkersCompCode, Payroll, workersCompCode, EL_WORKERS_COMP_CODE)
    EMPLOYEE_REFERENCE(PaySchedule, Payroll, paySchedule, EL_PAY_SCHEDULE)
    AnyElementBinder* PayScheduleBinder() const;

    EMPLOYEE_FIELD(HrOriginalHireDate, HR, originalHireDate)
    EMPLOYEE_FIELD(HrLastDateWorked, HR, lastDateWorked)
    EMPLOYEE_FIELD(HrCompEffectiveDate, HR, compEffectiveDate)
    EMPLOYEE_FIELD(HrJobTitle, HR, jobTitle)
    EMPLOYEE_FIELD(HrEthnicity, HR, ethnicity)
    EMPLOYEE_FIELD(HrTargetBonus, HR, targetBonus)
    EMPLOYEE_REFERENCE(HrSupervisor, HR, supervisor, EL_NAME)

    int GetNumEarnings() const { return static_cast<int>(Payroll().earnings.size()); }
    // Empty for an index that no earnings have.
    ElementRef GetEarningsPayItem(int index) const;
    BalType GetEarningsAmount(int index) const;

    short GetNumDirDep() const { return static_cast<short>(Payroll().directDeposits.size()); }
    // A cleared one for an index that no account has.
    DirDepAcctTag GetDirDepAcct(int index) const;

    const std::vector<HRHistCompType>& GetHistComps() const { return Data().histComp; }
    // Under a new identifier.
    ResultCode AddHistComp(HRHistCompType entry);
    ResultCode SetHistCompEndDate(DateType32 date, long id);
    ResultCode DeleteHistComp(long id);

    // The identifier of the new leave, which is the latest one; a failure when there is no room.
    long AddHistLeave();
    // 0 when there is none.
    long GetMostCurrentHistLeave() const;
    LEAVE_FIELD(HistLeaveStartDate, startDate)
    LEAVE_FIELD(HistLeaveExpectedReturnDate, expectedReturnDate)
    LEAVE_FIELD(HistLeaveReturnDate, returnDate)
    LEAVE_FIELD(HistLeaveType, type)
    LEAVE_FIELD(HistLeaveReason, reason)
    LEAVE_FIELD(HistPaidLeave, paid)

  private:
    explicit CPayrollEmployee(EmployeeHolder& name) : m_name(&name) {}

    template <class Member>
    static void Put(Member& member, const Member& value) {
        member = value;
    }
    template <std::size_t width>
    static void Put(char (&member)[width], const char* text) {
        const std::size_t length = strnlen(text, width - 1);
        std::memmove(member, text, length);
        std::memset(member + length, 0, width - length);
    }

    const EmployeeData& Data() const;
    const HRHistLeaveType& Leave(long id) const;
    ResultCode EditLeave(long id, const std::function<void(HRHistLeaveType&)>& edit);

    EmployeeHolder* m_name;
};

inline bool EmpTimeStatusUnknown(const CPayrollEmployee& employee) {
    return employee.GetTimeCardState() == EmpType::timeCardsUnknown;
}
inline bool EmpUsesTimeCards(const CPayrollEmployee& employee) {
    return employee.GetTimeCardState() == EmpType::usesTimeCards;
}

// Whether an employee's pay goes to the class; true as well when the file can't be read.
bool OVPClassUsedInEmployee(const CAbstractEdListElement& payClass);
// Paychecks, or amounts of the year so far; true as well when the file can't be read.
bool OVPHasPayChecksAnyYear(const ElementRef& employee);

#undef EMPLOYEE_FIELD
#undef EMPLOYEE_REFERENCE
#undef LEAVE_FIELD
