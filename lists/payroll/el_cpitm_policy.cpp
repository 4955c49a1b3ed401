// The day on which the company's workers' compensation policy ends, and the alert that reminds of
// it.
#include <cerrno>

#include "lists/payroll/el_cpitm.h"
#include "platform/basekit/configuration.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/alerts.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/date_texts.h"
#include "platform/traitbox/container_catalog.h"

namespace {

// The name and the owner together locate the date in the company file. If either changes, dates
// saved earlier are no longer found.
constexpr char attribute[] = "WCPolicyExpDate";
constexpr char owner[] = "{47CFDA7E-85D4-521E-800A-6CA05F9542A2}";

// The alert is created and later looked up by this key, so both must build it here. A different
// format would no longer match alerts that already exist.
std::string KeyOf(DateType32 date) { return "ORVANTA.Payroll.WorkersComp." + DateToKeptText(date); }

// Without a container or the attribute, the date stays as its default constructor made it.
DateType32 DateIn(const CCompanyFileAttributeContainer* attributes) {
    DateType32 date;
    if (const std::string* text = attributes ? attributes->Find(attribute, owner) : nullptr) {
        KeptTextToDate(text->c_str(), date);
    }
    return date;
}

// Exceptions end here in the log, so trouble with an alert does not make SetPolicyExpiryDate fail
// after its commit. No service or no such alert is not an error.
void AddressAlert(const std::string& key) {
    Util::TString failure;
    try {
        AlertsService* service = AlertsService::Installed();
        Alert* alert = service ? service->GetAlert(service->GetNumber(key)) : nullptr;
        if (alert) alert->SetState(Alert::addressed);
        return;
    } catch (ResultCode code) {
        // Going through 32 unsigned bits keeps a negative code at eight hex digits where long has
        // 64 bits: -1 prints as ffffffff, not as sixteen digits.
        failure.Format(
            "CatchError: Unrecoverable Error: COM Error in el_cpitm file, CreateOrUpdateAlert "
            "function, GetLastError:%d, ErrorCode:%08lx, Msg:%s",
            errno, static_cast<unsigned long>(static_cast<std::uint32_t>(code)),
            Refuse(code).GetMessage().c_str());
    } catch (...) {
        failure.Format(
            "CatchError: Unrecoverable Error: Error in el_cpitm file, CreateOrUpdateAlert "
            "function, GetLastError - %d",
            errno);
    }
    Util::Ops::Log(Util::Ops::hardError, failure.c_str());
}

}  // namespace

DateType32 CCPayItem::GetPolicyExpiryDate() {
    return DateIn(GetCompanyFileAttributeContainer(owner));
}

ResultCode CCPayItem::SetPolicyExpiryDate(DateType32 date) {
    // NullDate is accepted, as it means that there is no policy date any more.
    if (date != NullDate && !LegalDate(date)) return Result::invalidArgument;
    DBMgr::DMTransactionHelper transaction;
    if (!Succeeded(transaction.GetStatus())) return Result::fail;
    CCompanyFileAttributeContainer* attributes = GetCompanyFileAttributeContainer(owner);
    if (!attributes) return Result::fail;
    // Must be read before Set overwrites it, because the old date is the key to the old alert.
    const DateType32 previous = DateIn(attributes);
    const ResultCode result = attributes->Set(attribute, owner, DateToKeptText(date));
    if (!Util::Ops::Verify(!Result::Failed(result), "SUCCEEDED(result)")) return result;
    if (!Succeeded(attributes->Save()) || !Succeeded(transaction.Commit())) return Result::fail;
    // Alerts change only after the commit, so a date that could not be stored leaves them alone.
    // So does saving the same date again.
    if (previous != date) CreateOrUpdateAlert(previous, date);
    return Result::ok;
}

// An alert is tied to its date, so a new date means addressing the old alert and creating another.
// With no new date it stops after the first step.
void CCPayItem::CreateOrUpdateAlert(DateType32 previous, DateType32 date) {
    constexpr char daysAround[] = "45";
    AddressAlert(KeyOf(previous));
    if (!date.IsSet()) return;
    CArguments arguments;
    arguments.PutString("origin", "WCEXP");
    arguments.PutString("name", KeyOf(date));
    arguments.PutString(
        "messagetext",
        "Workers' comp policy expiring: Learn about pay-as-you-go workers' comp payment service");
    arguments.PutString(
        "action",
        "ovw:browser?url=" + FileSystem::DCE::GetValue2("Payroll", "WorkersCompReminderAddress"));
    arguments.PutString("context", "Company Navigator,AlertsManager,ReminderPopup");
    arguments.PutString("profile", "");
    // Counted from today and negative once the date has passed: 29 on June 1 for a policy that
    // ends on June 30.
    arguments.PutString("daysuntildue",
                        std::to_string(Date2JDate(date) - Date2JDate(GetSystemDate())));
    arguments.PutString("daysbefore", daysAround);
    arguments.PutString("daysafter", daysAround);
    arguments.PutString("confirm", "0");
    // An application without alerts has no such command.
    if (OVCommands.Exists("ovw:new_alert")) {
        ExecuteCommandInCurrentContext("ovw:new_alert?" + arguments.GetText()).LogFailure();
    }
}
