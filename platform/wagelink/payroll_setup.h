// The guided set-up of payroll, and the check-up of its data. Their screens are the application's,
// which offers them as the commands "ovw:payroll_setup" and "ovw:payroll_checkup".
#pragma once

#include <string>

#include "platform/hostframe/app_msg.h"

// Whether the guided set-up is running.
bool IsCPSOpen();

class PayrollSetupOV {
  public:
    virtual ~PayrollSetupOV() = default;
    // Whether the application has the guided set-up at all.
    static bool IsAvailable();
    // Runs one part of the set-up. False when the application has none, or it has failed.
    virtual bool RunPanelFlow(const std::string& name);
    // 0 when a part can be run now; a person is told otherwise if `tell` says so.
    virtual int IsBusy(bool tell) const;
    virtual std::string GetErrorMsgTitle() const;
    virtual std::string GetErrorMsgBody(const std::string& detail) const;
    // A setting for those who check the messages.
    virtual bool ReportsSuccess() const;
};

// Make it with `new`.
class DelayedStartPayrollCheckup : public AppMsg {
  public:
    void ProcessMsg() override;
};
