#include "platform/wagelink/employee_rules.h"

#include "platform/eventtally/functions.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/toolbench/tax_numbers.h"

using OvEnumerations::StateType;

PayrollServiceRules& PayrollServiceRules::Get() {
    static PayrollServiceRules rules;
    return rules;
}

bool PSRestrictEmployeeNameChange(bool isChanged) {
    return isChanged && PayrollServiceRules::Get().keepsNames;
}

bool PSRestrictEmployeeSSNChange(bool isChanged, const char* before) {
    return isChanged && PayrollServiceRules::Get().keepsSSNs && *before &&
           !SSNType(before).IsAppliedFor();
}

bool PSRestrictEmployeeSSNNotEmpty(const char* number) {
    return PayrollServiceRules::Get().needsSSN && !*number;
}

bool PSRestrictEmployeeAddress(const char* street, const char* city, const char* state,
                               const char* zip) {
    return PayrollServiceRules::Get().needsAddress && !(*street && *city && *state && *zip);
}

bool PSRestrictEmployeeHireReleaseDates(DateType32 hired, DateType32 released) {
    constexpr int releasedBeforeHired = 2825;
    const bool isRefused = released != NullDate && released < hired;
    if (isRefused) OVWarnMsgO(releasedBeforeHired);
    return isRefused;
}

bool PSRestrictEmployeeState(int employeeType, StateType state) {
    const auto& states = PayrollServiceRules::Get().states;
    return employeeType != CPayrollEmployee::owner && !states.empty() && !states.contains(state);
}

bool EmployeeJobTitleFieldMandateHelper::IsJobTitleMandateEnabled() const {
    return !PayrollServiceRules::Get().formsWithJobTitle.empty();
}

bool EmployeeJobTitleFieldMandateHelper::IsEmployeeWorkStateInDCEAndMissingJobTitle(
    const CPayrollEmployee& employee) const {
    return !*employee.GetHrJobTitle() &&
           PayrollServiceRules::Get().formsWithJobTitle.contains(employee.GetStateWorked());
}

std::string EmployeeJobTitleFieldMandateHelper::GetStateFormListAsString(StateType state) const {
    const auto& forms = PayrollServiceRules::Get().formsWithJobTitle;
    const auto found = forms.find(state);
    return found == forms.end() ? "" : found->second;
}

int EmployeeJobTitleFieldMandateHelper::ShowPopup(const char* state,
                                                  const std::string& forms) const {
    constexpr int texts = 4951, title = 4, question = 5;
    return !OVConfirmMsgO(Text(texts, title).c_str(), Text(texts, question, state, forms).c_str());
}

EmployeeMandatoryFieldHelper& EmployeeMandatoryFieldHelper::GetInstance() {
    static EmployeeMandatoryFieldHelper helper;
    return helper;
}

void EmployeeMandatoryFieldHelper::TrackEmployeeRequiredInfo(const char* event, const char* place,
                                                             int recNum, bool isHidden,
                                                             const char* text) const {
    constexpr int requiredInfo = 260;
    TrackingServiceInterface* service = GetInstalledTrackingService();
    if (!service || !service->IsEventEnabled(requiredInfo)) return;
    const std::string line = std::string(event) + "|" + place + "|" + std::to_string(recNum) + "|" +
                             (isHidden ? "inactive|" : "active|") + text;
    service->LogEvent(requiredInfo, line.c_str(), 0);
}
