// What the form of an employee shows and allows: that follows the company's preferences, what the
// other modules approve, and the employee in it.
#include <cerrno>
#include <cstdio>

#include "lists/names/el_cname.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/employee_form_objects.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/tabs.h"
#include "platform/rollbook/notifications.h"
#include "platform/wagelink/service_broker.h"
#include "platform/wageworks/payroll.h"

using namespace NameForm;
using namespace EmployeeForm;

namespace {

// What a user may be refused.
constexpr int editWorkersComp = 6, editPay = 7;

bool IsApproved(int action, CName* name) {
    return ApproveDataEdListElement{action, name}.ApproveAll().Succeeded();
}

// Empty when the broker can't be asked.
ServiceBroker::Setting AskForPayrollLink() {
    const std::string where = "Error in el_cname file, ConfigureEmployeePayrollLink function";
    std::string failure;
    try {
        ServiceBroker::Setting link;
        const Util::Status status = GetSetting(ServiceBroker::newEmployeePayrollLink, link);
        if (status.Succeeded()) return link;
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

void CName::EmployeeOnFormCreate(FormWinTag* form) {
    // The required-information form has its own page in place of the address, and asks for its
    // lines.
    const bool isForRequiredInfo = form->id == requiredInfoForm;
    for (const short page :
         {personalPage, isForRequiredInfo ? requiredInfoPage : addressPage, employeeMorePage}) {
        FOTabSetTextColor(form->Find(employeeTabs), page, colorText);
    }
    FormWinHideObj(form, payrollLink);
    ConfigureEmployeePayrollLink(form);
    MaybeDisplayPayrollTab(form);
    for (const short field : {EmployeeForm::salutation, emergencyNames[0], emergencyNames[1],
                              firstNameField, middleInitial, lastNameField}) {
        FormWinEnableObjHint(form, field);
    }
    if (!isForRequiredInfo) return;
    FormWinEnableObjHint(form, streetField);
    FormWinEnableObjHint(form, secondStreet);
}

void CName::ConfigureEmployeePayrollLink(FormWinTag* form) {
    const ServiceBroker::Setting link = AskForPayrollLink();
    const bool isOffered = !link.caption.empty() && !link.command.empty();
    payrollLinkCommand.Get() = isOffered ? link.command : "";
    if (!isOffered) return;
    FormWinShowObj(form, payrollLink);
    FormWinSetObjTitle(form, payrollLink, link.caption.c_str());
}

void CName::MaybeDisplayPayrollTab(FormWinTag* form) {
    FormObjTag* tabs = form->Find(employeeTabs);
    FOTabRemoveTab(tabs, PayrollIsIntegrated() ? compensationPage : payrollPage, 1);
    if (PayrollIsIntegrated()) FOTabSetTextColor(tabs, payrollPage, colorText);
}

void CName::EmployeeInitEditForm(FormWinTag* form) {
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    FormWinSetObjFormat(form, birthDate, longYearFormat, 1);
    if (CNameEditStateType* state = GetNameEditStateFromFormWin(form)) {
        const long found =
            PickListSearch(state->ethnicities.get(), employee.GetHrEthnicity(), searchExact);
        state->edited.ethnicity = static_cast<short>(std::max(found, 0L));
        FormWinRefreshObj(form, ethnicity);
    }
    SetEmployeeStatusText(form, &employee);

    if (!Util::Ops::Verify(form->Find(employmentPage), "subTabOffset != -1")) return;
    for (const short page : {employmentPage, leavePage, terminationPage}) {
        // The form may have had another employee before.
        if (FormMgrTag* open = SubFormGetFormMgrHandle(form->Find(page))) open->Send(subFormShown);
    }
    for (const short date : {hireDate, releaseDate, workAuthorization, originalHireDate, serviceDate}) {
        FormWinSetObjFormat(form, date, longYearFormat, 1);
    }
    FormWinSetObjFormat(form, targetBonus, fractionsFormat | rateFormat, 0);
}

void CName::InitPayrollTabs(FormWinTag* form) {
    constexpr short payObjects[] = {30979, 30980, 30957, 30958, 30953, 30954, 30959, 30960,
                                    30969, 30961, 30966, 30968, 30967, 30962, 30970, 1286,
                                    1283,  1318,  1319,  1320,  1321,  1322,  1323};
    if (PayrollIsIntegrated()) {
        const PrefsTag& preferences = *PrefGetPrefHandle();
        Enable(form, !CPayrollEmployee::DownCast(*this).GetPaySchedule().IsValid(), payFrequency);
        if (auto* state = GetNameEditStateFromFormWin(form)) state->edited.payrollSetUp = true;
        Show(form, preferences.GetUseClasses(), payClassLabel, payClass);
        Show(form, preferences.GetTrackTime(), usesTimeData);
        Show(form, true, pensionPlan);
    }
    if (!IsApproved(editPay, this)) Enable(form, false, payObjects);
}

void CName::InitWorkersCompTab(FormWinTag* form) {
    constexpr short hint = 1423, label = 1424;
    if (!IsApproved(editWorkersComp, this)) Enable(form, false, hint, label, workersCompCode);
}
