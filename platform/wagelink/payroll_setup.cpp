/*
 * Starts the application's set-up and check-up screens through their commands, and keeps a flag
 * that tells the rest of the program while a set-up runs.
 */
#include "platform/wagelink/payroll_setup.h"

#include "platform/basekit/configuration.h"
#include "platform/commandhub/command.h"
#include "platform/wagedepot/payroll_texts.h"

namespace {

enum Entry : short { setupTitle = 1910, setupBody = 1911, setupIsOpen = 1912 };

constexpr char command[] = "ovw:payroll_setup";

bool isOpen = false;

}  // namespace

bool IsCPSOpen() { return isOpen; }

bool PayrollSetupOV::IsAvailable() { return OVCommands.Exists(command); }

bool PayrollSetupOV::RunPanelFlow(const std::string& name) {
    CArguments arguments;
    arguments.PutString("flow", name);
    // Raised before the command and lowered once it returns, whether or not it succeeded, so that
    // code running in between finds the set-up open.
    isOpen = true;
    const Util::Status status =
        OVCommands.Execute(std::string(command) + "?" + arguments.GetText());
    isOpen = false;
    return status.Succeeded();
}

int PayrollSetupOV::IsBusy(bool tell) const {
    if (isOpen && tell) WarnOfPayroll(setupIsOpen);
    return isOpen;
}

std::string PayrollSetupOV::GetErrorMsgTitle() const {
    return Text(Strings::payrollRefusals, setupTitle);
}

std::string PayrollSetupOV::GetErrorMsgBody(const std::string& detail) const {
    return Text(Strings::payrollRefusals, setupBody, detail);
}

bool PayrollSetupOV::ReportsSuccess() const {
    // Anything but exactly "1", a missing value included, means no.
    return FileSystem::DCE::GetValue2("Payroll", "ReportSetupFlows") == "1";
}

void DelayedStartPayrollCheckup::ProcessMsg() {
    constexpr char command[] = "ovw:payroll_checkup";
    // Nobody waits for the result of this message, so a failure goes to the log. Without the
    // command nothing happens.
    if (OVCommands.Exists(command)) OVCommands.Execute(command).LogFailure();
}
