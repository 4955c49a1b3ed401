/*
 * Runs the page about an employee's job: a host sub-form with a tab each for the details, the
 * latest leave and the termination. On set-up the host gives its tabs a resolver, which finds the
 * procedure for a tab's number; the two hosts differ in the resolver alone. A tab's procedure
 * binds its objects on subFormSetUp, adjusts and locks them on subFormShown, checks dates on
 * formFieldEntered, and leaves the rest to DefaultProc. Details and termination edit the same
 * release date and deceased flag, so both react through the same helpers.
 */
#include "lists/names/el_name_employment.h"

#include "lists/names/el_cname.h"
#include "lists/names/el_name_form.h"
#include "lists/names/employee_form_objects.h"
#include "lists/names/hr_guide.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/tabs.h"
#include "platform/toolbench/dates.h"
#include "platform/wageworks/employee_binders.h"
#include "platform/wageworks/payroll.h"

using namespace NameForm;
using namespace EmployeeForm;

namespace {

constexpr short hostForm = 1356, detailsForm = 1357, leaveForm = 1358, terminationForm = 1359,
                requiredInfoDetailsForm = 1349;

enum LeaveObject : short {
    leaveStart = 1264,
    leaveExpectedReturn = 1265,
    leaveReturn = 1266,
    leaveType = 1267,
    leaveReason = 1268,
    leaveGuide = 1270,
    leavePaid = 1271,
};
enum TerminationObject : short {
    lastDayWorked = 1273,
    lastDayOnBenefits = 1274,
    terminationRelease = 1275,
    terminationType = 1276,
    terminationReason = 1277,
    recommendRehire = 1278,
    protestUnemployment = 1279,
    severancePaid = 1280,
    terminationGuide = 1281,
    severanceNote = 1288,
};

// For a sub-form that already belongs to a name. TerminateSubFormProc, which has to test for that,
// looks the name up itself.
CName& NameOf(const FormMgrTag* subForm) { return *CName::GetNameFromSubFormMgr(subForm); }
CPayrollEmployee EmployeeOf(const FormMgrTag* subForm) {
    return CPayrollEmployee::DownCast(NameOf(subForm));
}
// For the lData2 of formFieldEntered, and there just for a date object: the number is the address
// of the entered date, not the date. Callers therefore compare the object's number first.
const DateType32& EnteredDate(std::int64_t value) {
    return *reinterpret_cast<const DateType32*>(value);
}

// Answers as subFormSetUp does.
std::int64_t SetUp(FormMgrTag* subForm, short definition,
                   const std::vector<FormBinding>& bindings) {
    FormColor fields = 0, background = 0;
    GetDefaultFormColours(fields, background);
    FormMgrSetColors(subForm, fields, background);
    // SubFormSetOffsets answers true when it succeeds, but the event wants 0 for that, hence the
    // negation.
    return !SubFormSetOffsets(subForm, GetOVListsInstance(), definition, definition, bindings);
}

// What each of the tabs does with the events that aren't its own.
std::int64_t DefaultProc(FormMgrTag* subForm, FormEventType event, FormObjTag* object,
                         std::int64_t lData1) {
    // Some values stand on several pages.
    if (event == subFormShown || event == formDataChanged) FormMgrRefresh(&subForm->window, 1);
    // A refused entry is sent on to the window, whose answer counts. For the other events 0 lets
    // them take their course.
    return event == formFieldRefused ? subForm->window.Send(event, object, lData1) : 0;
}

// The flag is cleared before the box is hidden; otherwise an employee could stay marked as
// deceased with no box to show or undo it. Emptying the release date after ticking the box thus
// gives false and hides it.
void ShowDeceasedBox(FormMgrTag* subForm) {
    CPayrollEmployee employee = EmployeeOf(subForm);
    const bool isReleased = employee.GetReleaseDate().IsSet();
    if (!isReleased && employee.GetIsDeceased()) employee.SetIsDeceased(false);
    Show(subForm, isReleased, deceased);
    FormWinRefreshObj(subForm, deceased);
}

// The note about pay needs both a date and integrated payroll, but the box is brought up to date
// in any case, since an emptied date has to hide it.
void FollowReleaseDate(FormMgrTag* subForm) {
    constexpr int notes = 5100, noPayAfter = 104;
    const DateType32 released = EmployeeOf(subForm).GetReleaseDate();
    if (released.IsSet() && PayrollIsIntegrated()) {
        OVInfoMsgO(Text(notes, noPayAfter, DateToString(released)).c_str());
    }
    ShowDeceasedBox(subForm);
}

std::vector<FormBinding> GetDetailBindings(const FormMgrTag* subForm) {
    const EmployeeBinders bind(EmployeeOf(subForm));
    return {{hireDate, bind(&EmpType::hireDate)},
            {originalHireDate, bind(&HREmpType::originalHireDate)},
            {serviceDate, bind(&HREmpType::adjustedServiceDate)},
            {releaseDate, bind(&EmpType::releaseDate)},
            {deceased, bind(&EmpType::isDeceased)},
            {employmentType, bind(&EmpType::employeeType)},
            {fullOrPartTime, bind(&HREmpType::fullOrPartTime)},
            {seasonal, bind(&HREmpType::seasonal)},
            {exempt, bind(&HREmpType::exempt)},
            {keyEmployee, bind(&HREmpType::keyEmployee)},
            {jobTitle, bind(&HREmpType::jobTitle)},
            {supervisor, bind.Naming(OvEnumerations::EL_NAME, &HREmpType::supervisor)},
            {department, bind(&HREmpType::department)},
            {jobDescription, bind(&HREmpType::jobDescription)},
            {targetBonus, bind(&HREmpType::targetBonus)}};
}

std::int64_t SetUpDetails(FormMgrTag* subForm, short definition,
                          const std::vector<FormBinding>& bindings) {
    if (SetUp(subForm, definition, bindings) != 0) return 1;
    // After SetUp, because the supervisor's object can't be found before the definition is loaded.
    FOEditChangeView(subForm->Find(supervisor), viewOfEmployees, 0);
    return 0;
}

// Until a person edits it, it follows the history: the record may have been read anew.
HRHistLeaveType& GetLatestLeave(const CName& name) {
    // Cleared before the update, so that nothing of an earlier reading is left in members that the
    // update doesn't set. Once leaveEdited is set, the leave is returned untouched. Callers get a
    // reference into the record, not a copy.
    NameType& record = *name.GetNameDataPtr();
    if (!record.leaveEdited) {
        record.latestLeave.Clear();
        record.UpdateLatestLeaveData();
    }
    return record.latestLeave;
}

// Both functions hold `name` by reference, so it must outlive the binder. They look the leave up
// at each call instead of keeping a pointer, which lets an unedited field show a change of the
// history.
template <class T>
FunctionBinder<T>* NewLeaveBinder(CName& name, T HRHistLeaveType::*member) {
    return new FunctionBinder<T>(
        [&name, member]() -> const T& { return GetLatestLeave(name).*member; },
        [&name, member](const T& value) {
            return name.EditEmployeeData([&](EmployeeData&) {
                // The value goes in before leaveEdited is set. The first edit so starts from a
                // fresh reading of the history: if a person changes just the return date, the
                // start, type and reason come from there. With the flag set first, they would be
                // whatever the record last held. After it, the next call of GetLatestLeave no
                // longer replaces the entry.
                AssignMember(GetLatestLeave(name).*member, value);
                name.GetNameDataPtr()->leaveEdited = true;
            });
        });
}

std::int64_t HostProc(FormMgrTag* subForm, FormEventType event, TabProcedure resolver) {
    if (!FormMgrGetWindow(subForm)) return 0;
    if (event == subFormSetUp) {
        // The sub-form's own context is handed down, so the tabs receive what the employee's form
        // gave to the host.
        return !SubFormSetOffsets(subForm, GetOVListsInstance(), hostForm, hostForm,
                                  {{employmentTabs, resolver, SubFormGetRefCon(subForm)}});
    }
    if (event != subFormShown) return 0;
    if (FormObjTag* tabs = subForm->Find(employmentTabs);
        Util::Ops::Verify(tabs, "hSubTabset != NULL")) {
        FOSubTabSetTextColor(tabs, leavePage, colorFirstTabText);
        FOSubTabSetTextColor(tabs, terminationPage, colorSecondTabText);
    }
    return 0;
}

}  // namespace

std::int64_t EmpEmploymentSubFormHostProc(FormMgrTag* subForm, FormEventType event, FormObjTag*,
                                          short, std::int64_t, std::int64_t) {
    return HostProc(subForm, event, GetEmpSubFormProc);
}

std::int64_t EmploymentRequiredInfoMainSubFormProc(FormMgrTag* subForm, FormEventType event,
                                                   FormObjTag*, short, std::int64_t, std::int64_t) {
    return HostProc(subForm, event, GetRequiredInfoEmpSubFormProc);
}

// The answer is 1 even if no procedure was found. For another kind or an unknown tab `procedure`
// isn't written, so the caller must give it a value beforehand.
std::int64_t GetEmpSubFormProc(FormMgrTag*, short kind, short tab, SubFormProcedure* procedure) {
    if (kind != 0) return 1;
    if (tab == employmentPage) *procedure = EmpSubFormProc;
    if (tab == leavePage) *procedure = LeaveSubFormProc;
    if (tab == terminationPage) *procedure = TerminateSubFormProc;
    return 1;
}

std::int64_t GetRequiredInfoEmpSubFormProc(FormMgrTag* subForm, short kind, short tab,
                                           SubFormProcedure* procedure) {
    // Replaces the first tab alone; leave and termination come from the common resolver.
    if (kind != 0 || tab != employmentPage) return GetEmpSubFormProc(subForm, kind, tab, procedure);
    *procedure = EmploymentRequiredInfoSubFormProc;
    return 1;
}

// The details.

std::int64_t EmpSubFormProc(FormMgrTag* subForm, FormEventType event, FormObjTag* object,
                            short objectId, std::int64_t lData1, std::int64_t lData2) {
    CName& name = NameOf(subForm);
    switch (event) {
        case subFormSetUp:
            return SetUpDetails(subForm, detailsForm, GetDetailBindings(subForm));
        case subFormShown:
            ShowDeceasedBox(subForm);
            LockEmploymentSubFormObjects(subForm);
            break;
        case formFieldEntered:
            if (objectId == hireDate) return name.ValidateHireDate(EnteredDate(lData2));
            // The check's answer is the event's answer, without DefaultProc. An object that has no
            // check yields 0, as it would there.
            return objectId == releaseDate && name.ValidateReleaseDate(EnteredDate(lData2));
        case formDataChanged:
            // The original hire date is checked after a change of either date, since a new hire
            // date can make an old original one wrong. The value is taken from the record because
            // the event may concern the other field.
            if (objectId == hireDate || objectId == originalHireDate) {
                name.ValidateOrigHireDate(EmployeeOf(subForm).GetHrOriginalHireDate());
            }
            if (objectId == releaseDate) FollowReleaseDate(subForm);
            break;
        default:
            break;
    }
    return DefaultProc(subForm, event, object, lData1);
}

std::int64_t EmploymentRequiredInfoSubFormProc(FormMgrTag* subForm, FormEventType event,
                                               FormObjTag* object, short objectId,
                                               std::int64_t lData1, std::int64_t lData2) {
    // Just the set-up differs, by one more object and a definition that has a place for it. New
    // behaviour of the details belongs in EmpSubFormProc, where both forms get it.
    if (event != subFormSetUp) {
        return EmpSubFormProc(subForm, event, object, objectId, lData1, lData2);
    }
    std::vector<FormBinding> bindings = GetDetailBindings(subForm);
    bindings.emplace_back(employeeID, NameOf(subForm).NoteOrAccntNumBinder());
    return SetUpDetails(subForm, requiredInfoDetailsForm, bindings);
}

void LockEmploymentSubFormObjects(FormMgrTag* subForm) {
    // Objects are disabled here but not enabled again, so the right is asked each time a tab is
    // shown.
    if (IsApproved(NameOf(subForm), approveEmployment)) return;
    // Some of them stand on other pages too.
    subForm->window.ForEach([](FormObjTag& object) {
        // A new detail of the job must be added here to be locked. Numbers with no object in the
        // window do no harm, as the window's objects are compared with the list and not the other
        // way round.
        constexpr short locked[] = {
            hireDate,    originalHireDate, serviceDate,    releaseDate, terminationRelease,
            deceased,    employmentType,   fullOrPartTime, seasonal,    exempt,
            keyEmployee, jobTitle,         supervisor,     department,  jobDescription,
            targetBonus, currentTitle,     currentBonus};
        if (std::ranges::count(locked, object.id) > 0) object.enabled = false;
    });
}

// The leave. Its dates are only warned of: they are entered one after the other.

std::int64_t LeaveSubFormProc(FormMgrTag* subForm, FormEventType event, FormObjTag* object,
                              short objectId, std::int64_t lData1, std::int64_t lData2) {
    using Leave = HRHistLeaveType;
    CName& name = NameOf(subForm);
    switch (event) {
        case subFormSetUp:
            if (SetUp(subForm, leaveForm,
                      {{leaveStart, NewLeaveBinder(name, &Leave::startDate)},
                       {leaveExpectedReturn, NewLeaveBinder(name, &Leave::expectedReturnDate)},
                       {leaveReturn, NewLeaveBinder(name, &Leave::returnDate)},
                       {leaveType, NewLeaveBinder(name, &Leave::type)},
                       {leaveReason, NewLeaveBinder(name, &Leave::reason)},
                       {leavePaid, NewLeaveBinder(name, &Leave::paid)}}) != 0) {
                return 1;
            }
            for (const short date : {leaveStart, leaveExpectedReturn, leaveReturn}) {
                FormWinSetObjFormat(subForm, date, longYearFormat, 0);
            }
            break;
        case subFormShown:
            LockEmploymentSubFormObjects(subForm);
            break;
        case formFieldEntered:
            // Called for its effect: it brings the leave in the record up to date before the dates
            // are checked. The answers of the checks aren't used, so DefaultProc answers 0 and a
            // return date can be entered before its start date.
            GetLatestLeave(name);
            if (objectId == leaveStart) name.ValidateLeaveStartDate(EnteredDate(lData2));
            if (objectId == leaveExpectedReturn || objectId == leaveReturn) {
                name.ValidateLeaveReturnDate(EnteredDate(lData2));
            }
            break;
        case formClicked:
            if (objectId == leaveGuide) OpenHRGuideTopic(leaveTopic, &subForm->window);
            break;
        default:
            break;
    }
    return DefaultProc(subForm, event, object, lData1);
}

// The termination.

std::int64_t TerminateSubFormProc(FormMgrTag* subForm, FormEventType event, FormObjTag* object,
                                  short objectId, std::int64_t lData1, std::int64_t lData2) {
    CName* name = CName::GetNameFromSubFormMgr(subForm);
    if (!Util::Ops::Verify(name, "pcName != NULL")) return 0;
    switch (event) {
        case subFormSetUp: {
            // The employee data has to be read before objects are bound to its members.
            if (!Util::Ops::Verify(name->ReadEmployeeData(),
                                   "pEmpData != NULL && pHREmpData != NULL")) {
                return 0;
            }
            const EmployeeBinders bind(EmployeeOf(subForm));
            if (SetUp(subForm, terminationForm,
                      {{lastDayWorked, bind(&HREmpType::lastDateWorked)},
                       {lastDayOnBenefits, bind(&HREmpType::lastDateOnBenefits)},
                       {terminationRelease, bind(&EmpType::releaseDate)},
                       {deceased, bind(&EmpType::isDeceased)},
                       {terminationType, bind(&HREmpType::terminationType)},
                       {terminationReason, bind(&HREmpType::terminationReason)},
                       {recommendRehire, bind(&HREmpType::recommendRehire)},
                       {protestUnemployment, bind(&HREmpType::protestUnemployment)},
                       {severancePaid, bind(&HREmpType::severancePaid)},
                       {severanceNote, bind(&HREmpType::severanceNote)}}) != 0) {
                return 1;
            }
            for (const short date : {lastDayWorked, terminationRelease, lastDayOnBenefits}) {
                FormWinSetObjFormat(subForm, date, longYearFormat, 0);
            }
            break;
        }
        case subFormShown:
            InitTerminateSubForm(subForm);
            LockEmploymentSubFormObjects(subForm);
            break;
        case formFieldEntered:
            return objectId == terminationRelease && name->ValidateReleaseDate(EnteredDate(lData2));
        case formDataChanged:
            // The same reaction as on the details, where this date can be edited too.
            if (objectId == terminationRelease) FollowReleaseDate(subForm);
            break;
        case formClicked:
            if (objectId == terminationGuide) OpenHRGuideTopic(terminationTopic, &subForm->window);
            break;
        default:
            break;
    }
    return DefaultProc(subForm, event, object, lData1);
}

void InitTerminateSubForm(FormMgrTag* subForm) {
    constexpr int afterLeaving = 4, beforeLeaving = 5;
    if (!Util::Ops::Verify(subForm, "hSubFormMgr") ||
        !Util::Ops::Verify(CName::GetNameFromSubFormMgr(subForm), "pcName")) {
        return;
    }
    const DateType32 last = EmployeeOf(subForm).GetHrLastDateWorked();
    // Today counts as having left: with a last day of 14 June, the title is that for afterwards
    // from 14 June on, and the other one until 13 June. An unset date is ruled out first, for it
    // is no day to compare and means that the employee hasn't left.
    const bool hasLeft = last.IsSet() && last <= GetSystemDate();
    FormWinSetObjTitle(subForm, terminationGuide,
                       Text(Strings::employees, hasLeft ? afterLeaving : beforeLeaving).c_str());
    ShowDeceasedBox(subForm);
}
