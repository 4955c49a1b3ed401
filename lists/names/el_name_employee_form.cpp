/*
 * Binds the objects of an employee's form to the name, its payroll data and the edit state, and
 * answers the form's events. The bindings are put together in two steps: a common set, which a
 * second form uses too, and the objects of this form alone. Events pass from EmpListEditProc to
 * CommonEmployeeProc, which acts on a new pay schedule and then calls the list's general
 * procedure. Tab messages go to EmpEditTabProc instead. Edits reach the record through the
 * binders, so the handlers read the record and not the form.
 */
#include "lists/names/el_name_employee_form.h"

#include "frame/user_action.h"
#include "lists/names/contact_labels.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_form.h"
#include "lists/names/el_name_employment.h"
#include "lists/names/el_name_form.h"
#include "lists/names/el_name_pay_tables.h"
#include "lists/names/employee_form_objects.h"
#include "lists/payroll/el_cpayschedule.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "platform/formsmith/tabs.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/edit_form.h"
#include "platform/wageworks/employee_binders.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;
using namespace NameForm;
using namespace EmployeeForm;

namespace {

// An owner is turned away with a message before any right is looked at, so no permission opens
// payroll for one. For others the permission check decides.
bool MaySeePayroll(CName& name) {
    constexpr int viewPayroll = 3, ownerHasNoPayroll = 15083;
    if (CPayrollEmployee::DownCast(name).GetEmployeeType() != CPayrollEmployee::owner) {
        return ListPermissionAvailable(EL_NAME, viewOfEmployees, viewPayroll, &name, true, 0);
    }
    OVActionMessageO(GetOVWinInstance(), ownerHasNoPayroll);
    return false;
}

// With an empty entry, so that the first one isn't taken for everybody's and can be chosen.
std::unique_ptr<PickListTag> NewEthnicityChoices(const CNameEditStateType& state) {
    // Works on a copy: inserting into the list of the edit state would add one more empty entry
    // each time bindings are made.
    auto choices = std::make_unique<PickListTag>(*state.ethnicities);
    choices->entries.insert(choices->entries.begin(), {PickListTag::none, ""});
    return choices;
}

// A failure is reported but doesn't end the work: the frequency is drawn again and the payroll
// tabs are set up anew in either case, so that the form agrees with the record.
void OnPayScheduleChosen(FormWinTag* form, CName& name) {
    const ResultCode result = FollowPaySchedule(CPayrollEmployee::DownCast(name));
    if (Result::Failed(result)) EdListHandleReturn(result, &name, form);
    FormWinRefreshObj(form, payFrequency);
    NameFormSteps(name).InitPayrollTabs(form);
}

}  // namespace

// Without a valid schedule the pay period stays as it is and the answer is ok, so a failure can
// come from SetPayPeriod alone.
ResultCode FollowPaySchedule(CPayrollEmployee employee) {
    const CPaySchedule schedule(employee.GetPaySchedule().GetRecNum(), featurePlain);
    return schedule.IsValid() ? employee.SetPayPeriod(schedule.GetPayFrequency()) : Result::ok;
}

// Several objects are bound to addresses inside `state`, so it must stay in place for as long as
// the bindings are used.
std::vector<FormBinding> GetCommonEmployeeBindings(CName& name, CNameEditStateType& state) {
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
    const EmployeeBinders bind(employee);
    std::vector<FormBinding> bindings = GetCustomFieldBindings(name);
    bindings.insert(
        bindings.end(),
        {{salutationField, name.SalutationBinder()},
         {firstNameField, name.FirstNameBinder()},
         {middleNameField, name.MiddleInitialBinder()},
         {lastNameField, name.LastNameBinder()},
         {printedNameField, name.BillToAddressBinder(0)},
         {ssnField, name.TaxIDBinder()},
         {gender, bind(&EmpType::gender)},
         {birthDate, name.DateOfBirthBinder()},
         {maritalStatus, bind(&HREmpType::maritalStatus)},
         {citizen, bind(&HREmpType::citizen)},
         {ethnicity, &state.edited.ethnicity, NewEthnicityChoices(state)},
         {disabled, bind(&HREmpType::disabled)},
         {disability, bind(&HREmpType::disabilityDescription)},
         {i9OnFile, bind(&HREmpType::i9OnFile)},
         {workAuthorization, bind(&HREmpType::workAuthExpirationDate)},
         {veteran, bind(&HREmpType::veteran)},
         {militaryStatus, bind(&HREmpType::militaryStatus)},

         {streetField, &state.edited.street1},
         {secondStreet, &state.edited.street2},
         {city, name.CityBinder()},
         {homeState, &state.edited.state, NewStateChoices()},
         {zip, name.ZipCodeBinder()},
         {billingRateField, name.BillingRateLevelBinder()},

         {paySchedule, employee.PayScheduleBinder()},
         {payFrequency, bind(&EmpType::payPeriod), NewPayPeriodChoices()},
         {payClass, bind.Naming(EL_CLASS, &EmpType::empClass)},
         {earningsTable, OVHourlyItemTableProc},
         {usesTimeData, bind(&EmpType::timeCardEmployee)},
         {otherItemsTable, OVPayItemTableProc},
         {pensionPlan, bind(&EmpType::hasPensionPlan)},

         {currentTitle, bind(&HREmpType::jobTitle)},
         {currentBonus, bind(&HREmpType::targetBonus)},
         {currentSince, bind(&HREmpType::compEffectiveDate)},
         {currentTable, HRCurrentCompTableProc},

         {workersCompCode, bind.Naming(EL_WORKERS_COMP_CODE, &EmpType::workersCompCode)},
         {hiddenBox, name.IsHiddenBinder()}});
    // The three objects of a contact have successive numbers, and the table holds the first: from
    // n, the name gets n, the phone n + 1 and the relation n + 2.
    for (int contact = 0; contact < std::ssize(emergencyNames); ++contact) {
        int object = emergencyNames[contact];
        bindings.emplace_back(object++, bind(&HREmpType::emergencyNames, contact));
        bindings.emplace_back(object++, bind(&HREmpType::emergencyPhones, contact));
        bindings.emplace_back(object++, bind(&HREmpType::emergencyRelations, contact));
    }
    return bindings;
}

std::vector<FormBinding> GetEmployeeFormBindings(CName& name, CNameEditStateType& state) {
    constexpr short contactRows = 1468;
    std::vector<FormBinding> bindings = GetCommonEmployeeBindings(name, state);
    bindings.insert(bindings.end(), {{employeeTabs, EmpEditTabProc},
                                     {contactRows, EmpContactSubFormProc, &state},
                                     {employeeID, name.NoteOrAccntNumBinder()},
                                     {employmentHost, EmpEmploymentSubFormHostProc, &state}});
    return bindings;
}

std::int64_t CommonEmployeeProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                short objectId, std::int64_t lData1, std::int64_t lData2) {
    // The new schedule must be in the record when this event comes, for FollowPaySchedule reads it
    // from there.
    if (event == formDataChanged && objectId == paySchedule) {
        OnPayScheduleChosen(form, *CName::GetNameFromFormWin(form));
    }
    return EdListEditProc(form, event, object, objectId, lData1, lData2);
}

void TrackWorkersCompLink(const char* accessPoint) {
    constexpr int workersCompEvent = 238;
    LogUserActionTrackingEvent(workersCompEvent, "WORKERCOMP_LINK", "WC_LINK_CLICKED", accessPoint,
                               "");
}

std::int64_t EmpListEditProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                             short objectId, std::int64_t lData1, std::int64_t lData2) {
    if (event == formCreated) TrackWorkersCompLink("EMPEDIT_WC_NOGROWDATA");
    return CommonEmployeeProc(form, event, object, objectId, lData1, lData2);
}

std::int64_t EmpEditTabProc(FormWinTag* form, TabMsgType message, short tab) {
    CName& name = *CName::GetNameFromFormWin(form);
    if (message == tabShown) {
        name.FormButtonClick(form, 0, tab);
        // Some values stand on several pages.
        FormMgrRefresh(form, 1);
    } else if (tab == employeeMorePage) {
        const int places =
            form->id == requiredInfoForm ? customFieldsBesideContacts : customFieldsOnPage;
        CustomFieldsShowLabels(name.GetList(), viewOfEmployees, employeeTabs, tab, form, places);
    } else if (tab == payrollPage && !MaySeePayroll(name)) {
        // Leads to the employment type, the value by which MaySeePayroll knows an owner. The
        // answer of 1 marks the page as refused; the other paths answer 0.
        name.ChooseEmployeeFormTab(form, employmentPage, employmentType);
        return 1;
    }
    return 0;
}

void EmpFormOnPreferenceChanged(short view, FormWinTag* form,
                                const CNotifyDataPrefsChanged* change) {
    CName* name = CName::GetNameFromFormWin(form);
    // A new name has nothing on disk to read again. For a stored one, a second, read-only copy of
    // the record is read and its employee data replaces that of the open form.
    if (name && name->IsNotNew() && change->m_hNewPrefs->GetReloadEmployeeData()) {
        const CName stored(name->GetRecNum(), featureReadOnlyDisk);
        if (stored.ReadEmployeeData()) name->CopyEmpDataFrom(stored.GetEmpDataPtr());
        FormMgrRefresh(form, 1);
        // Cleared once served, or the next change of preferences would overwrite the employee data
        // in the form again.
        PrefGetPrefHandle()->SetReloadEmployeeData(false);
    }
    const bool usesClasses = change->m_hNewPrefs->GetUseClasses();
    // The notice covers other preferences too, so old and new are compared. Turning classes on
    // gives true against false and shows the field with its label.
    if (usesClasses != bool(change->m_hOldPrefs->GetUseClasses()) && PayrollIsIntegrated() &&
        view == viewOfEmployees) {
        ShowHidePayrollClassFields(form, usesClasses);
    }
}

void ShowHidePayrollClassFields(FormWinTag* form, bool shown) {
    Show(form, shown, payClassLabel, payClass);
}
