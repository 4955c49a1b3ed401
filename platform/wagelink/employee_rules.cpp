/*
 * Keeps the payroll service's rules in a table of the company file and answers the employee forms
 * from them. Get reads the whole set afresh on each call, while Change reads, alters and rewrites
 * it in one database transaction. The PSRestrict functions return true when a restriction applies,
 * whereas the HrWarn functions only show a warning. EmployeeMandatoryFieldHelper combines the
 * rules with an employee's values into one status, and asks the job title helper last.
 */
#include "platform/wagelink/employee_rules.h"

#include "platform/eventtally/functions.h"
#include "platform/filewarden/company_file.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/tax_numbers.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wagelink/payroll_service.h"

using OvEnumerations::StateType;

namespace {

// A rule holds when it has a row; the state is 0 in those that are about none.
const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS payroll_service_rules (rule TEXT, state INTEGER,"
    " value TEXT NOT NULL, PRIMARY KEY (rule, state))");

// These names are stored in company files. After renaming one, Read would skip its old rows and
// the next Change would delete them.
constexpr std::string_view psidRule = "psid", stateRule = "files_in", titleRule = "needs_job_title";
// Both Read and WriteInTransaction walk this table, so a further yes-or-no rule needs only its
// member and an entry here.
constexpr struct {
    std::string_view rule;
    bool PayrollServiceRules::*member;
} flags[] = {
    {"keeps_names", &PayrollServiceRules::keepsNames},
    {"keeps_ssns", &PayrollServiceRules::keepsSSNs},
    {"needs_address", &PayrollServiceRules::needsAddress},
    {"needs_ssn", &PayrollServiceRules::needsSSN},
    {"sets_state_worked", &PayrollServiceRules::setsStateWorked},
    {"asks_for_required_info", &PayrollServiceRules::asksForRequiredInfo},
    {"uses_required_info", &PayrollServiceRules::usesRequiredInfo},
    {"new_company", &PayrollServiceRules::isNewCompany},
};

// Adds to what `rules` already holds and never clears a flag, so it has to be given a fresh
// object.
Util::Status Read(PayrollServiceRules& rules) {
    DBMgr::Statement stored =
        DBMgr::Prepare("SELECT rule, state, value FROM payroll_service_rules");
    while (stored.Next()) {
        const std::string rule = stored.GetText(0);
        const auto state = static_cast<StateType>(stored.GetInt(1));
        if (rule == psidRule) rules.psid = stored.GetText(2);
        if (rule == stateRule) rules.states.insert(state);
        if (rule == titleRule) rules.formsWithJobTitle[state] = stored.GetText(2);
        for (const auto& flag : flags) {
            // The row's presence sets the flag; its value isn't looked at.
            if (rule == flag.rule) rules.*flag.member = true;
        }
    }
    // The loop ends on a failure as well as after the last row, and only the status tells which it
    // was.
    return stored.GetStatus();
}

// Has to run inside the caller's database transaction, because the table is incomplete from the
// delete until the last insert. Two states and keepsNames, with nothing else set, make three rows.
void WriteInTransaction(const PayrollServiceRules& rules) {
    DBMgr::Prepare("DELETE FROM payroll_service_rules").RunInTransaction();
    DBMgr::Statement insert =
        DBMgr::Prepare("INSERT INTO payroll_service_rules (rule, state, value) VALUES (?, ?, ?)");
    const auto add = [&](std::string_view rule, StateType state, const std::string& value) {
        insert.BindText(1, rule);
        insert.Bind(2, std::int64_t{state});
        insert.BindText(3, value);
        insert.RunInTransaction();
    };
    // An empty psid gets no row, so it reads back the same as one that was never set.
    if (!rules.psid.empty()) add(psidRule, {}, rules.psid);
    for (const StateType state : rules.states) add(stateRule, state, "");
    for (const auto& [state, forms] : rules.formsWithJobTitle) add(titleRule, state, forms);
    for (const auto& flag : flags) {
        if (rules.*flag.member) add(flag.rule, {}, "");
    }
}

// The entries with the names of the required fields.
enum RequiredField {
    // The values run on from 1940, so ssn is 1943 and zip is 1948. They index the payrollRefusals
    // texts, and a field put in the middle would shift the names of those after it.
    firstName = 1940,
    lastName,
    birthDate,
    ssn,
    hireDate,
    street,
    city,
    state,
    zip
};

// Gives the names of the fields whose condition is true, in the order of the list.
std::vector<std::string> NamesOf(std::initializer_list<std::pair<RequiredField, bool>> fields) {
    std::vector<std::string> names;
    for (const auto& [field, isMeant] : fields) {
        if (isMeant) names.push_back(Text(Strings::payrollRefusals, field));
    }
    return names;
}

std::string Join(const std::vector<std::string>& names) {
    std::string joined;
    for (const std::string& name : names) joined += (joined.empty() ? "" : ", ") + name;
    return joined;
}

}  // namespace

PayrollServiceRules PayrollServiceRules::Get() {
    PayrollServiceRules rules;
    if (const Util::Status status = Read(rules); status.Failed()) {
        status.LogFailure();
        // While the rules can't be read, names and numbers count as kept by the service, so
        // changes to them are refused. The other rules stay as far as they were read.
        rules.keepsNames = rules.keepsSSNs = true;
    }
    return rules;
}

Util::Status PayrollServiceRules::Change(const std::function<void(PayrollServiceRules&)>& change) {
    DBMgr::DMTransactionHelper transaction;
    PayrollServiceRules rules;
    Util::Status status = transaction.GetStatus();
    // Read is used instead of Get, which would hide a failure. Going on after one would replace
    // the table with an incomplete set and lose the rows that weren't read.
    if (status.Succeeded()) status = Read(rules);
    if (status.Failed()) return status;
    change(rules);
    WriteInTransaction(rules);
    return transaction.Commit();
}

std::string GetPsid() { return PayrollServiceRules::Get().psid; }

bool DoRestrictionsApply(PayrollRestriction restriction) {
    // Any other restriction is answered with false, without reading the rules.
    return restriction == serviceSetsStateWorked && PayrollServiceRules::Get().setsStateWorked;
}

bool WagelinkEmployeeIsNew(const CPayrollEmployee& employee) {
    // Relies on later employees having higher IDs: if 40 was the last one sent, 41 is new and 40
    // isn't.
    return employee.GetPayrollServiceID() > PayrollService::GetLastEmployeeSent();
}

bool PSRestrictEmployeeNameChange(bool isChanged) {
    return isChanged && PayrollServiceRules::Get().keepsNames;
}

bool PSRestrictEmployeeSSNChange(bool isChanged, const char* before) {
    // Only a real number is protected; one that was empty or merely applied for can still be
    // filled in. `before` must not be null.
    return isChanged && PayrollServiceRules::Get().keepsSSNs && *before &&
           !SSNType(before).IsAppliedFor();
}

bool PSRestrictEditBeforeChangeNameType() {
    constexpr short addAsNewEmployee = 1960;
    const PayrollServiceRules rules = PayrollServiceRules::Get();
    const bool isRefused = rules.needsSSN || rules.needsAddress;
    if (isRefused) WarnOfPayroll(addAsNewEmployee);
    return isRefused;
}

bool PSRestrictEmployeeSSNNotEmpty(const char* number) {
    return PayrollServiceRules::Get().needsSSN && !*number;
}

bool PSRestrictEmployeeAddress(const char* street, const char* city, const char* state,
                               const char* zip) {
    // One empty part is enough to refuse the address. None of the pointers may be null.
    return PayrollServiceRules::Get().needsAddress && !(*street && *city && *state && *zip);
}

bool PSRestrictOrvaAddEmployee() {
    const PayrollServiceRules rules = PayrollServiceRules::Get();
    return rules.needsAddress || rules.needsSSN || rules.asksForRequiredInfo;
}

bool PSRestrictEmployeeHireReleaseDates(DateType32 hired, DateType32 released) {
    constexpr int releasedBeforeHired = 2825;
    // NullDate means not released. Release on the day of hiring is accepted.
    const bool isRefused = released != NullDate && released < hired;
    if (isRefused) OVWarnMsgO(releasedBeforeHired);
    return isRefused;
}

bool PSRestrictEmployeeState(int employeeType, StateType state) {
    const auto states = PayrollServiceRules::Get().states;
    // Owners are exempt, and an empty set allows every state. With California and Nevada in the
    // set, an employee in Oregon is refused.
    return employeeType != CPayrollEmployee::owner && !states.empty() && !states.contains(state);
}

void HrWarnEmployeeHireOrigHireDates(DateType32 hired, DateType32 firstHired) {
    constexpr short firstHiredLater = 1908;
    if (hired != NullDate && firstHired > hired) WarnOfPayroll(firstHiredLater);
}

void HrWarnEmployeeLeaveDates(DateType32 start, DateType32 back) {
    constexpr short backBeforeStart = 1909;
    if (back != NullDate && back < start) WarnOfPayroll(backBeforeStart);
}

bool EmployeeJobTitleFieldMandateHelper::IsJobTitleMandateEnabled() const {
    return !PayrollServiceRules::Get().formsWithJobTitle.empty();
}

bool EmployeeJobTitleFieldMandateHelper::IsEmployeeWorkStateInDCEAndMissingJobTitle(
    const CPayrollEmployee& employee, Feature feature) const {
    // For marking, the work state alone decides, even when a title is filled in; otherwise the
    // title also has to be empty.
    return (feature == forMarking || !*employee.GetHrJobTitle()) &&
           PayrollServiceRules::Get().formsWithJobTitle.contains(employee.GetStateWorked());
}

std::string EmployeeJobTitleFieldMandateHelper::GetStateFormListAsString(StateType state) const {
    const auto forms = PayrollServiceRules::Get().formsWithJobTitle;
    const auto found = forms.find(state);
    return found == forms.end() ? "" : found->second;
}

int EmployeeJobTitleFieldMandateHelper::ShowPopup(bool asks, const char* state,
                                                  const std::string& forms) const {
    constexpr int title = 4, question = 5, notice = 6;
    const std::string text =
        Text(Strings::moreSaveQuestions, asks ? question : notice, state, forms);
    // Returns 1 only when the person answers the question with no; the notice below leaves nothing
    // to decide and gives 0.
    if (asks) return !OVConfirmMsgO(Text(Strings::moreSaveQuestions, title).c_str(), text.c_str());
    OVWarnMsgWithHelpO(Text(Strings::moreSaveQuestions, title).c_str(), text.c_str(), "");
    return 0;
}

EmployeeMandatoryFieldHelper& EmployeeMandatoryFieldHelper::GetInstance() {
    static EmployeeMandatoryFieldHelper helper;
    return helper;
}

bool EmployeeMandatoryFieldHelper::IsCompanyEligibleForEmployeeRequiredInfo() const {
    return PayrollServiceRules::Get().asksForRequiredInfo;
}

Util::Status EmployeeMandatoryFieldHelper::SetCompanyPrefForEmployeeRequiredInfo() const {
    // Spares a rewrite of the whole table when the rule is already set.
    if (PayrollServiceRules::Get().usesRequiredInfo) return {};
    return PayrollServiceRules::Change(
        [](PayrollServiceRules& rules) { rules.usesRequiredInfo = true; });
}

bool EmployeeMandatoryFieldHelper::IsCompanyNTTFForEmployeeRequiredInfo() const {
    return PayrollServiceRules::Get().isNewCompany;
}

std::vector<std::string> EmployeeMandatoryFieldHelper::GetRequiredFieldsMissingListForEmployee(
    const EmployeeRequiredInfo& info) const {
    return NamesOf({{firstName, info.first.empty()},
                    {lastName, info.last.empty()},
                    {birthDate, info.born == NullDate},
                    {ssn, info.ssn.empty()},
                    {hireDate, info.employee.GetHireDate() == NullDate},
                    {street, info.street.empty()},
                    {city, info.city.empty()},
                    {state, info.state == OvEnumerations::STATE_NONE},
                    {zip, info.zip.empty()}});
}

// Only those who were employed before the service asked for all this can go on without it.
EmployeeMandatoryFieldHelper::ValidationStatus
EmployeeMandatoryFieldHelper::GetEmpFieldsValidationStatus(const EmployeeRequiredInfo& info,
                                                           std::string& what) const {
    // The checks go from worst to mildest, and the first that finds something decides. `what` then
    // holds the field names or the holder of the number, and is empty for jobTitleMissing and
    // complete. A birth date of today already counts as invalid.
    what = Join(NamesOf({{birthDate, info.born >= GetSystemDate()}, {ssn, info.isSSNInvalid}}));
    if (!what.empty()) return invalidValues;
    what = info.ssnHolder;
    if (!what.empty()) return ssnIsTaken;
    what = Join(GetRequiredFieldsMissingListForEmployee(info));
    if (!what.empty()) {
        // A new employee, or any employee of a new company, gets valuesRequired for the same gaps
        // that are only valuesMissing for others.
        return info.isNew || IsCompanyNTTFForEmployeeRequiredInfo() ? valuesRequired
                                                                    : valuesMissing;
    }
    return m_jobTitles.IsEmployeeWorkStateInDCEAndMissingJobTitle(info.employee,
                                                                  m_jobTitles.forSaving)
               ? jobTitleMissing
               : complete;
}

void EmployeeMandatoryFieldHelper::TrackEmployeeRequiredInfo(const char* event, const char* place,
                                                             int recNum, bool isHidden,
                                                             const char* text) const {
    constexpr int requiredInfo = 260;
    TrackingServiceInterface* service = GetInstalledTrackingService();
    // Without an installed service, or with this event switched off, nothing is put together or
    // logged.
    if (!service || !service->IsEventEnabled(requiredInfo)) return;
    // The parts are separated by bars: "open", "list", record 7, not hidden and "ok" give
    // "open|list|7|active|ok". The text comes last, so bars within it don't shift the other parts.
    const std::string line = std::string(event) + "|" + place + "|" + std::to_string(recNum) + "|" +
                             (isHidden ? "inactive|" : "active|") + text;
    service->LogEvent(requiredInfo, line.c_str(), 0);
}
