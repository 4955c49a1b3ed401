// What the form of an employee shows and allows: that follows the company's preferences, what the
// other modules approve, and the employee in it.
#include <cerrno>
#include <cstdio>

#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_form.h"
#include "lists/names/el_name_employee_form.h"
#include "lists/names/el_name_form.h"
#include "lists/names/el_name_pay_tables.h"
#include "lists/names/employee_form_objects.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/tabs.h"
#include "platform/wagelink/service_broker.h"
#include "platform/wageworks/payroll.h"

using namespace NameForm;
using namespace EmployeeForm;

namespace {

// Empty when the broker can't be asked.
ServiceBroker::Setting AskForPayrollLink() {
    // Two failures end in the log line below: a status that did not succeed, which also gives its
    // code and message, and an exception. Both return an empty setting, which the caller reads as
    // no offer.
    const std::string where = "Error in el_cname file, ConfigureEmployeePayrollLink function";
    std::string failure;
    try {
        ServiceBroker::Setting link;
        const Util::Status status = GetSetting(ServiceBroker::newEmployeePayrollLink, link);
        if (status.Succeeded()) return link;
        // Eight hex digits and the closing zero fill the nine chars: a code of 5 is written as
        // 00000005.
        char code[9];
        std::snprintf(code, sizeof code, "%08x", static_cast<unsigned>(status.GetCode()));
        failure = "COM " + where + ", GetLastError:" + std::to_string(errno) +
                  ", ErrorCode:" + code + ", Msg:" + status.GetMessage();
    } catch (const std::exception&) {
        failure = where + ", GetLastError - " + std::to_string(errno);
    }
    Util::Ops::Log(Util::Ops::error, "CatchError: Unrecoverable Error: " + failure);
    return {};
}

}  // namespace

// CName::OnFormCreate calls this when a form is made, but not for the form with the required
// information, which has steps of its own.
void NameFormSteps::EmployeeOnFormCreate(FormWinTag* form) {
    for (const short page : {personalPage, addressPage, employeeMorePage}) {
        FOTabSetTextColor(form->Find(employeeTabs), page, colorText);
    }
    // Hidden first, because ConfigureEmployeePayrollLink shows the link when there is an offer and
    // otherwise returns without touching the object.
    FormWinHideObj(form, payrollLink);
    ConfigureEmployeePayrollLink(form);
    MaybeDisplayPayrollTab(form);
    constexpr short withHint[] = {salutationField, emergencyNames[0], emergencyNames[1],
                                  firstNameField,  middleNameField,   lastNameField};
    for (const short field : withHint) FormWinEnableObjHint(form, field);
}

void NameFormSteps::ConfigureEmployeePayrollLink(FormWinTag* form) {
    const ServiceBroker::Setting link = AskForPayrollLink();
    // A caption without a command, or a command without a caption, counts as no offer.
    const bool isOffered = !link.caption.empty() && !link.command.empty();
    // Written before the early return, so that no command of an earlier call stays behind.
    // FormButtonClick runs a default command when it finds this empty.
    m_name.payrollLinkCommand.Get() = isOffered ? link.command : "";
    if (!isOffered) return;
    FormWinShowObj(form, payrollLink);
    FormWinSetObjTitle(form, payrollLink, link.caption.c_str());
}

void NameFormSteps::MaybeDisplayPayrollTab(FormWinTag* form) {
    FormObjTag* tabs = form->Find(employeeTabs);
    // One of the two pages goes: with integrated payroll the compensation page, without it the
    // payroll page. The colour below is set on the payroll page just when it has stayed.
    FOTabRemoveTab(tabs, PayrollIsIntegrated() ? compensationPage : payrollPage, 1);
    if (PayrollIsIntegrated()) FOTabSetTextColor(tabs, payrollPage, colorText);
}

void NameFormSteps::EmployeeInitEditForm(FormWinTag* form) {
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(m_name);
    FormWinSetObjFormat(form, birthDate, longYearFormat, 1);
    if (CNameEditStateType* state = CName::GetNameEditStateFromFormWin(form)) {
        // The search result goes into the edit state and not into the name, and the field is
        // refreshed afterwards to show it.
        state->edited.ethnicity = static_cast<short>(
            PickListSearch(state->ethnicities.get(), employee.GetHrEthnicity(), searchExact));
        FormWinRefreshObj(form, ethnicity);
    }
    SetEmployeeStatusText(form, &employee);
    if (m_name.IsNew()) ForgetRateWarnings();

    const short host = form->id == employeeForm ? employmentHost : requiredInfoEmploymentHost;
    // Without a sub-form on the employment page the date and bonus formats below are skipped, and
    // no page is told of the new employee.
    if (!GetSubFormHandleOfSubTab(form, employmentTabs, employmentPage, host)) return;
    for (const short page : {employmentPage, leavePage, terminationPage}) {
        // The form may have had another employee before.
        if (FormMgrTag* open = SubFormGetFormMgrHandle(form->Find(page))) open->Send(subFormShown);
    }
    for (const short date :
         {hireDate, releaseDate, workAuthorization, originalHireDate, serviceDate}) {
        FormWinSetObjFormat(form, date, longYearFormat, 1);
    }
    FormWinSetObjFormat(form, targetBonus, fractionsFormat | rateFormat, 0);
}

void NameFormSteps::InitPayrollTabs(FormWinTag* form) {
    if (PayrollIsIntegrated()) {
        const PrefsTag& preferences = *PrefGetPrefHandle();
        // The frequency can be entered just while the employee has no valid pay schedule.
        Enable(form, !CPayrollEmployee::DownCast(m_name).GetPaySchedule().IsValid(), payFrequency);
        ShowHidePayrollClassFields(form, preferences.GetUseClasses());
        Show(form, preferences.GetTrackTime(), usesTimeData);
        Show(form, true, pensionPlan);
    }
    // Has to come last: for an employee without a schedule the pay frequency may have been enabled
    // above, and a refused approval disables it again.
    if (IsApproved(m_name, approvePay)) return;
    Enable(form, false, paySchedule, payFrequency, payClassLabel, payClass, payItemTables,
           usesTimeData, pensionPlan, payButtons, currentTitle, currentBonus, currentSince,
           currentTable);
}

void NameFormSteps::InitWorkersCompTab(FormWinTag* form) {
    constexpr short hint = 1423;
    if (!IsApproved(m_name, approveWorkersComp)) Enable(form, false, hint, workersCompCode);
}
