// The payroll service: an outside provider that a company may let file its taxes and pay its
// employees. What the company has signed up for stands in its file; a new file has nothing of it.
// Whoever talks to the provider sets the state here and fetches what waits to be sent.
#pragma once

#include <vector>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"
#include "platform/toolbench/states.h"

namespace PayrollService {
enum Kind : int { assisted = 1, directDeposit = 2, retirementPlan = 3, workersComp = 4 };
enum State : int { off = 0, signedUp = 1, running = 2 };
// What PSTestServiceStatus is asked. The last two hold from the signing up on.
enum Test : int { isActive = 4, checksEmployees = 18, checksRates = 22 };

State GetState(Kind service);
Util::Status SetState(Kind service, State state);
// By how many business days a payroll is paid to the provider before its pay date.
Util::Status SetFundingDays(int days);
// The provider has been sent the payroll items up to this service number.
int GetLastItemSent();
Util::Status SetLastItemSent(int serviceID);
// The same of the employees.
int GetLastEmployeeSent();
Util::Status SetLastEmployeeSent(int serviceID);

// While one lives, it is the provider's own data that are being written.
struct Download {
    Download();
    ~Download();
    Download(const Download&) = delete;
    Download& operator=(const Download&) = delete;
};

// What waits to be told to the provider: service numbers, and record numbers of transactions.
enum Pending : int { deletedEmployee = 1, deletedPayItem = 2, changedTransaction = 3 };
Util::Status AddPending(Pending kind, int number);
Util::Status GetPending(Pending kind, std::vector<int>& numbers);
}  // namespace PayrollService

bool PSTestServiceStatus(int service, int status);
// Whether what is changed has to be sent to that service.
bool PSShouldMarkToSend(int service);
bool PayrollServiceDownloadingData();
// 0 for a payroll that the company pays out itself.
int GetFundingModelFromDB();
// Negative, after saying so, for a state in which the active service doesn't work.
ResultCode PSRestrictExcludedStates(OvEnumerations::StateType state);

namespace EmployeeManagement {
class ISubscriptionDrivenBehaviors {
  public:
    virtual ~ISubscriptionDrivenBehaviors() = default;
    virtual bool CanUploadPayrollData() const = 0;
    virtual bool CanSendDirectDeposits() const = 0;
    virtual bool ShouldAddEmployeeToDeletedLog() const = 0;
    virtual bool ShouldAddPayItemToDeletedLog() const = 0;
    virtual bool HasActivatedWorkersComp() const = 0;
};

// What follows from the services that the company has.
class SubscriptionDrivenBehaviors : public ISubscriptionDrivenBehaviors {
  public:
    bool CanUploadPayrollData() const override;
    bool CanSendDirectDeposits() const override;
    bool ShouldAddEmployeeToDeletedLog() const override { return CanUploadPayrollData(); }
    bool ShouldAddPayItemToDeletedLog() const override { return CanUploadPayrollData(); }
    bool HasActivatedWorkersComp() const override;
};
}  // namespace EmployeeManagement

class CWagelinkDeletedItemsLog {
  public:
    Util::Status AddEmployee(int serviceID) {
        return PayrollService::AddPending(PayrollService::deletedEmployee, serviceID);
    }
    Util::Status AddPayItem(int serviceID) {
        return PayrollService::AddPending(PayrollService::deletedPayItem, serviceID);
    }
};

// A retirement plan whose provider keeps its own payroll items.
class HcmHelper {
  public:
    static bool IsRetirePlanIntegrated();
    static bool IsRetirePlanIntegrationInProgress();
    // Whether the plan is integrated, and items with this W-2 tracking are its provider's.
    static bool IsKeptByProvider(int w2Tracking);
    static void TrackingForRetirePlan(const char* event, const char* place, const char* detail);
};

// What the company's services allow.
class PayrollValidator {
  public:
    enum Action : int { changeBankAccount = 3 };
    // Null while no company file is open. It is shared, and nobody deletes it.
    static const PayrollValidator* GetPayrollValidator();
    // The provider can't calculate limits that start anew each month.
    bool AllowsMonthlyLimits() const;
    // Says why not. Nobody changes a bank account while the provider's data are written.
    bool IsActionApproved(int action) const;
};
