// What payroll asks of an employee's data before they are saved.
#include <algorithm>
#include <cctype>
#include <set>
#include <string_view>

#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/refusals.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/payroll_employee.h"
#include "platform/wageworks/routing_number.h"

using namespace OvEnumerations;

bool CPayrollEmployee::IsUntouched() const {
    EmpType emptied = Payroll();
    PrefsTag().CopyFromEmpTemplate(emptied);
    return emptied == Payroll();
}

ResultCode CPayrollEmployee::SetPayrollServiceID() {
    if (GetPayrollServiceID() != 0) return Result::ok;
    DBMgr::Statement last = DBMgr::Prepare("SELECT MAX(service_id) FROM employee_payroll");
    if (!last.Next()) return Result::fail;
    // The service may still know one that was deleted here.
    const std::int64_t known = PayrollService::GetLastEmployeeSent();
    const std::int64_t used = std::max(last.GetInt(0), known);
    if (used >= INT16_MAX) return Result::fail;
    return SetPayrollServiceID(static_cast<std::int16_t>(used + 1));
}

void CPayrollEmployee::CleanTable() {
    const auto isEmpty = [](const CEmpPayItem& line) { return line.payItem == 0; };
    if (std::ranges::none_of(Payroll().earnings, isEmpty) &&
        std::ranges::none_of(Payroll().customItems, isEmpty)) {
        return;
    }
    EditPayroll([&](EmpType& payroll) {
        std::erase_if(payroll.earnings, isEmpty);
        std::erase_if(payroll.customItems, isEmpty);
    });
}

ResultCode CPayrollEmployee::ValidateDirDepAccnt(const DirDepAcctTag& account) {
    constexpr std::size_t routingDigits = 9;
    const std::string_view routing = account.routingNumber;
    const bool isComplete =
        routing.size() == routingDigits &&
        std::ranges::all_of(routing, [](unsigned char c) { return std::isdigit(c); }) &&
        *account.accountNumber && account.accountType != DirDepAcctTag::noType &&
        !account.amount.IsNegative();
    if (!isComplete) return EmployeeResult::depositIncomplete;
    if (!ACHCheckDigitOK(routing)) return EmployeeResult::routingNumberInvalid;
    const bool isPossible = account.amount.IsNonZero() && !(account.amount.IsPercentage() &&
                                                            account.amount > BalType_HUNDRED_PCT);
    return isPossible ? Result::ok : EmployeeResult::depositWithoutAmount;
}

ResultCode CPayrollEmployee::ValidateLocalItems(const std::vector<CEmpLocalPayItem>& items) {
    std::set<int> seen;
    const bool isSound = std::ssize(items) <= EmpType::mostLocalItems &&
                         std::ranges::all_of(items, [&](const CEmpLocalPayItem& item) {
                             return item.payItem == 0 || seen.insert(item.payItem).second;
                         });
    return isSound ? Result::ok : EmployeeResult::localTaxInvalid;
}

ResultCode CPayrollEmployee::ValidateFederalTaxes(const EmpType& payroll) {
    return payroll.fedAllowances < 0 || payroll.fedExtra.IsNegative()
               ? EmployeeResult::federalTaxInvalid
               : Result::ok;
}

ResultCode CPayrollEmployee::ValidateTaxSetup() const {
    const EmpType& payroll = Payroll();
    const bool withholds = payroll.stateAllowances != 0 || payroll.stateExtra.IsNonZero();
    return withholds && payroll.stateLived == STATE_NONE ? EmployeeResult::stateTaxInvalid
                                                         : Result::ok;
}

ResultCode CPayrollEmployee::WarnIfTaxSetupIsInvalid() const {
    const ResultCode result = ValidateTaxSetup();
    if (Result::Failed(result)) new DelayedWarnMsg(Refuse(result).GetMessage().c_str());
    return result;
}

bool CPayrollEmployee::ValidateHasRequiredTaxes() const {
    const EmpType& payroll = Payroll();
    return payroll.stateWorked != STATE_NONE || !(payroll.subjectToSUI || payroll.subjectToSDI);
}

bool OVPHasPayChecksAnyYear(const ElementRef& employee) {
    DBMgr::Statement found = DBMgr::Prepare(
        "SELECT 1 FROM transaction_lines JOIN transactions ON transactions.id = transaction_id"
        " WHERE name_id = ? AND view_type IN (?, ?) AND memorized = 0",
        {employee.GetRecNum(), TVIEW_PAYCHECK, TVIEW_YTDADJUST});
    return found.Next() || found.GetStatus().Failed();
}
