#include "platform/wageworks/employee_binders.h"

#include "platform/rollbook/edit_form.h"
#include "platform/wagedepot/payroll_texts.h"

namespace {

std::unique_ptr<PickListTag> LoadWithNone(short id) {
    std::unique_ptr<PickListTag> choices = PickListLoadResource(GetOVPInstance(), id);
    if (choices && !choices->Find(0)) choices->entries.insert(choices->entries.begin(), {0, ""});
    return choices;
}

}  // namespace

std::unique_ptr<PickListTag> NewStateChoices() { return LoadWithNone(statePickList); }

std::unique_ptr<PickListTag> NewPayPeriodChoices() {
    constexpr short payPeriods = 1602;
    return LoadWithNone(payPeriods);
}

std::optional<CPayrollEmployee> CPayrollEmployee::GetEmpFromFormWin(const FormWinTag* form) {
    const auto* name = dynamic_cast<const EmployeeHolder*>(EdListGetFormElement(form));
    return name ? std::optional(DownCast(*name)) : std::nullopt;
}

AnyElementBinder* CPayrollEmployee::PayScheduleBinder() const {
    return EmployeeBinders(*this).Naming(OvEnumerations::EL_PAY_SCHEDULE, &EmpType::paySchedule);
}
