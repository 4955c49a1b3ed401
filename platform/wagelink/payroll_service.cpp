/*
 * Keeps the state of each service, a few numbers and the list of what waits to be sent in the
 * company file, and answers from them what the company may do. Settings are read from the file
 * each time they are asked for, and a missing one counts as 0, so nothing needs to be set up in a
 * new file. Writes go through one helper that wraps each in a transaction. Whether a download is
 * running is kept in memory only.
 */
#include "platform/wagelink/payroll_service.h"

#include <algorithm>
#include <string>

#include "platform/eventtally/functions.h"
#include "platform/filewarden/company_file.h"
#include "platform/wagedepot/payroll_texts.h"

using namespace PayrollService;

namespace {

const DBMgr::TableDefinition settings(
    "CREATE TABLE IF NOT EXISTS payroll_service (setting INTEGER PRIMARY KEY,"
    " value INTEGER NOT NULL)");
// The pair is the key, so that a number waits at most once for each kind.
const DBMgr::TableDefinition pending(
    "CREATE TABLE IF NOT EXISTS payroll_service_pending (kind INTEGER, number INTEGER,"
    " PRIMARY KEY (kind, number))");

// The settings below these are the states of the services.
enum Setting { fundingDays = 100, lastItemSent = 101, lastEmployeeSent = 102 };

// A count and not a flag, because downloads may overlap: with two alive it is 2, and when one ends
// the remaining 1 still means downloading.
int downloads = 0;

// The 0 for a missing row means `off` for a service, no funding days, and nothing sent yet for the
// two last numbers.
int Get(int setting) {
    DBMgr::Statement stored =
        DBMgr::Prepare("SELECT value FROM payroll_service WHERE setting = ?", {setting});
    return stored.Next() ? static_cast<int>(stored.GetInt(0)) : 0;
}

// Binds the two numbers to the question marks in their order. A statement that fails is returned
// with its own status and never committed.
Util::Status Run(std::string_view sql, std::int64_t first, std::int64_t second) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = DBMgr::Prepare(sql, {first, second}).Run();
    return status.Succeeded() ? transaction.Commit() : status;
}

Util::Status Set(int setting, int value) {
    return Run(
        "INSERT INTO payroll_service (setting, value) VALUES (?, ?)"
        " ON CONFLICT (setting) DO UPDATE SET value = excluded.value",
        setting, value);
}

}  // namespace

namespace PayrollService {

// The number of the service is itself the key of its row, so a new Kind must stay below 100, where
// the other settings begin.
State GetState(Kind service) { return static_cast<State>(Get(service)); }
Util::Status SetState(Kind service, State state) { return Set(service, state); }
Util::Status SetFundingDays(int days) { return Set(fundingDays, days); }
int GetLastItemSent() { return Get(lastItemSent); }
Util::Status SetLastItemSent(int serviceID) { return Set(lastItemSent, serviceID); }
int GetLastEmployeeSent() { return Get(lastEmployeeSent); }
Util::Status SetLastEmployeeSent(int serviceID) { return Set(lastEmployeeSent, serviceID); }

Download::Download() { ++downloads; }
Download::~Download() { --downloads; }

// Adding what already waits succeeds and changes nothing.
Util::Status AddPending(Pending kind, int number) {
    return Run(
        "INSERT INTO payroll_service_pending (kind, number) VALUES (?, ?) ON CONFLICT DO NOTHING",
        kind, number);
}

// Appends in rising order and leaves what `numbers` already holds. The status is taken after the
// loop, so that it covers the reading of the rows too.
Util::Status GetPending(Pending kind, std::vector<int>& numbers) {
    DBMgr::Statement stored = DBMgr::Prepare(
        "SELECT number FROM payroll_service_pending WHERE kind = ? ORDER BY number", {kind});
    while (stored.Next()) numbers.push_back(static_cast<int>(stored.GetInt(0)));
    return stored.GetStatus();
}

}  // namespace PayrollService

// For a service that is signed up but not running, checksRates gives true and isActive false. A
// status other than the three known ones gives false.
bool PSTestServiceStatus(int service, int status) {
    const State state = GetState(static_cast<Kind>(service));
    if (status == isActive) return state == running;
    return (status == checksEmployees || status == checksRates) && state != off;
}

bool PSShouldMarkToSend(int service) {
    return !PayrollServiceDownloadingData() && PSTestServiceStatus(service, isActive);
}

bool PayrollServiceDownloadingData() { return downloads > 0; }
int GetFundingModelFromDB() { return Get(fundingDays); }

// Refuses only when the state is one of the five listed and the assisted service is running.
// Unlike PSShouldMarkToSend, it doesn't ask about downloads.
ResultCode PSRestrictExcludedStates(OvEnumerations::StateType state) {
    constexpr short stateNotServed = 1900;
    constexpr std::string_view territories[] = {"AS", "GU", "MP", "PR", "VI"};
    if (std::ranges::count(territories, StateNameFromStateType(state)) == 0 ||
        !PSTestServiceStatus(assisted, isActive)) {
        return Result::ok;
    }
    WarnOfPayroll(stateNotServed);
    return Result::fail;
}

namespace EmployeeManagement {

bool SubscriptionDrivenBehaviors::CanUploadPayrollData() const {
    return PSTestServiceStatus(assisted, isActive);
}
bool SubscriptionDrivenBehaviors::CanSendDirectDeposits() const {
    return PSTestServiceStatus(directDeposit, isActive);
}
bool SubscriptionDrivenBehaviors::HasActivatedWorkersComp() const {
    return PSTestServiceStatus(workersComp, isActive);
}

}  // namespace EmployeeManagement

bool HcmHelper::IsRetirePlanIntegrated() { return GetState(retirementPlan) == running; }
bool HcmHelper::IsRetirePlanIntegrationInProgress() { return GetState(retirementPlan) == signedUp; }

bool HcmHelper::IsKeptByProvider(int w2Tracking) {
    constexpr int retirementPlans[] = {11, 57, 65};
    // The list is searched first, so the file is read only for a tracking that is on it.
    return std::ranges::count(retirementPlans, w2Tracking) > 0 && IsRetirePlanIntegrated();
}

// Without an installed tracking service the event is dropped. The three texts are joined by
// blanks, and none of them may be null.
void HcmHelper::TrackingForRetirePlan(const char* event, const char* place, const char* detail) {
    if (TrackingServiceInterface* service = GetInstalledTrackingService()) {
        service->LogEvent(TrackingServiceInterface::usage,
                          (std::string(event) + " " + place + " " + detail).c_str(), 0);
    }
}

// The one object holds no data, so it serves whichever file is open; its answers are worked out at
// each call.
const PayrollValidator* PayrollValidator::GetPayrollValidator() {
    static const PayrollValidator validator;
    return DBMgr::DBManager::GetActiveFileMgr() ? &validator : nullptr;
}

bool PayrollValidator::AllowsMonthlyLimits() const {
    return !PSTestServiceStatus(assisted, isActive);
}

// Only a change of bank account during a download is refused, with a warning; other actions are
// approved without looking further.
bool PayrollValidator::IsActionApproved(int action) const {
    constexpr short serviceIsWriting = 1901;
    if (action != changeBankAccount || !PayrollServiceDownloadingData()) return true;
    WarnOfPayroll(serviceIsWriting);
    return false;
}
