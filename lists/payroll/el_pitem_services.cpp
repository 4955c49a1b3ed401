/*
 * Makes the items that a payroll starts with, tells whether items use an account, and does other
 * work on the whole list, such as locking it or rewriting the FUTA credit. The startup functions
 * take their rows from StartupPayItemTable, make the accounts first, and then create the missing
 * items under a list lock, each in a transaction of its own. The table can be changed from
 * outside, and OVPayAccntsReset puts its accounts back to 0. The questions about accounts look
 * through the items that name the account and share one way of warning, which clears the caller's
 * flag.
 */
#include "lists/payroll/el_pitem_services.h"

#include <filesystem>

#include <toml++/toml.h>

#include "frame/free_name.h"
#include "frame/module.h"
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "platform/basekit/resources.h"
#include "platform/commandhub/arguments.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/internal_locks.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/errors.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/payroll.h"
#include "platform/webpane/browser.h"

using namespace OvEnumerations;

// The direct deposit has to stay last: SetStartupPayItem takes all rows but the last, and
// SetStartupDDItem takes only that one.
StartupPayItem StartupPayItemTable[8] = {
    {1, PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_WITHHOLDING},
    {2, PAYITEM_FEDERAL_TAX, SPECIAL_PAY_SOCIAL_SECURITY_COMPANY},
    {3, PAYITEM_FEDERAL_TAX, SPECIAL_PAY_SOCIAL_SECURITY_EMPLOYEE},
    {4, PAYITEM_FEDERAL_TAX, SPECIAL_PAY_FEDERAL_UNEMPLOYMENT, true},
    {5, PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_COMPANY},
    {6, PAYITEM_FEDERAL_TAX, SPECIAL_PAY_MEDICARE_EMPLOYEE},
    {17, PAYITEM_FEDERAL_TAX, SPECIAL_PAY_EARNED_INCOME_CREDIT},
    {20, PAYITEM_DIRECT_DEPOSIT, SPECIAL_PAY_DIRECT_DEPOSIT},
};

namespace {

std::string DefaultName(int entry) {
    return Util::TString(GetOVListsInstance(), PayItemStrings::defaultNames, entry).c_str();
}

// Locks the account, then each item with its two accounts, and stops at the first refusal, whose
// reason is left in info. The locks taken up to then are not given back here.
bool TakeInternalLocks(EdListInternalLockList& locks, const CAccnt& account,
                       LockReturnInfoType* info) {
    const auto lock = [&](const CAbstractEdListElement& element) {
        // An element that isn't valid, such as the account of an item without one, counts as
        // locked, so that it doesn't end the walk.
        return element.IsNotValid() || locks.Add(info, element.GetList(), element.GetRecNum());
    };
    // The predicate is true for an item that could not be locked, so finding none means success.
    return lock(account) && !AnyElement<CCPayItem>(0, [&](const CCPayItem& item) {
               return !lock(item) || !lock(item.GetExpenseAccount()) ||
                      !lock(item.GetLiabilityAccount());
           });
}

// Passes isUsed through and warns on the way. Clearing the flag keeps a caller who asks several
// questions in a row from warning twice. The pointer is read only when the account is in use, and
// must not be null then.
bool TellOfUse(bool isUsed, unsigned char* showMessages) {
    constexpr short accountInUse = 43;
    if (isUsed && *showMessages && !PayrollIsIntegrated()) {
        WarnOfPayroll(accountInUse);
        *showMessages = false;
    }
    return isUsed;
}

// Goes by the special kind and not by the name, so a renamed item still counts as there.
bool Exists(const StartupPayItem& row) { return CCPayItem::ExistsSpecialPayItem(row.special); }

Util::Status Create(const StartupPayItem& row) {
    // Only the last line commits; all earlier returns leave the transaction without that.
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    CCPayItem item(newRecNum, featurePlain);
    // The setters all run, in the order written, before FirstRefusal looks at their results. The
    // name is limited to one character less than its member, which leaves room for the ending
    // zero, and the FUTA credit is passed on only for federal unemployment.
    ResultCode result = FirstRefusal(
        {item.SetName(
             FreeName<CCPayItem>(DefaultName(row.name), sizeof(PayItemFields::name) - 1).c_str()),
         item.SetSpecial(row.special), item.SetPayItemType(row.type),
         item.SetExpenseAccount(CAccnt(row.expenseAccount, featurePlain)),
         item.SetLiabilityAccount(CAccnt(row.liabilityAccount, featurePlain)),
         item.SetBasedOnQuantity(row.basedOnQuantity), item.SetQuantityIsHrs(row.quantityIsHrs),
         item.SetFUTA_Credit(row.futaCredit && row.special == SPECIAL_PAY_FEDERAL_UNEMPLOYMENT)});
    item.FixDiskRecord();
    if (!Result::Failed(result)) result = item.SetupPaymentTemplate();
    // The template may be there already, with a number of its own.
    if (!Result::Failed(result) && row.type == PAYITEM_FEDERAL_TAX && !*item.GetStateID()) {
        result = item.SetStateID(PrefGetPrefHandleRef()->GetEmpID());
    }
    if (!Result::Failed(result)) result = item.Save();
    // The plain fail says nothing about the cause, so the item is asked for its last failure.
    // Other refusals are explained by their own code.
    if (result == Result::fail) return item.GetLastFailure(Refusal::restNotSaved);
    return Result::Failed(result) ? Refuse(result) : transaction.Commit();
}

// Another user may have made some while the lock was waited for.
Util::Status CreateMissing(std::span<const StartupPayItem> rows) {
    const BlockingListLock lock(GetPayItemListPtr());
    if (!lock) return ExplainRefusedLock();
    Util::Status status;
    for (const StartupPayItem& row : rows) {
        // After a failure the remaining rows are passed over, but the items made before it stay,
        // since each was committed by itself.
        if (status.Succeeded() && !Exists(row)) status = Create(row);
    }
    return status;
}

// Making the CAccnt with specialCreate does the work. The element itself isn't needed, only
// whether it came out valid.
Util::Status MakeAccount(SpecialAccountTypeType kind) {
    return CAccnt(kind, specialCreate, false, featurePlain).IsValid()
               ? Util::Status()
               : CAccnt::GetLastFailure(Refusal::restNotSaved);
}

}  // namespace

bool AcquireAllPayrollInternalLocks(EdListInternalLockList* locks, const CAccnt& account,
                                    LockReturnInfoType* info) {
    constexpr int lookingThroughPayroll = 1;
    const Working working(Strings::payrollWorking, lookingThroughPayroll);
    // Stands in when the caller doesn't want the reason, because the loop below reads the status
    // in any case.
    LockReturnInfoType unasked;
    if (!info) info = &unasked;
    int attempts = CInternalLock::GetInternalLockRetryCount();
    do {
        // Each attempt walks from the beginning again, with the locks of the last one still in the
        // list. Only inUse is worth another attempt. A count of 3 gives three attempts, and 0 or 1
        // gives one.
        if (TakeInternalLocks(*locks, account, info)) return true;
    } while (info->status == LockReturnInfoType::inUse && --attempts > 0);
    return false;
}

bool OVPayAccntInUse(const CAccnt& account, unsigned char* showMessages) {
    // Naming the account in any role is enough here, so the predicate accepts each item that is
    // offered.
    return TellOfUse(AnyNaming<CCPayItem>(account, [](const CCPayItem&) { return true; }),
                     showMessages);
}

bool OVPayLiabAccntInUse(const CAccnt& account, unsigned char* showMessages) {
    // An item may name the account only for its expense, so the liability account is compared once
    // more.
    const auto owesThere = [&](const CCPayItem& item) {
        return item.GetLiabilityAccount() == account;
    };
    return TellOfUse(AnyNaming<CCPayItem>(account, owesThere), showMessages);
}

void OVPayAccntsReset() {
    // The table lasts as long as the program, so accounts put into it would otherwise also go into
    // items that are created later.
    for (StartupPayItem& row : StartupPayItemTable) row.expenseAccount = row.liabilityAccount = 0;
}

Util::Status SetStartupPayItem(bool create) {
    const auto federal = std::span(StartupPayItemTable).first(std::size(StartupPayItemTable) - 1);
    // When none is missing, nothing is touched, not even the accounts.
    if (std::ranges::all_of(federal, Exists)) return {};
    Util::Status status = MakeAccount(SPECIAL_PAYROLL_EXPENSES);
    if (status.Succeeded()) status = MakeAccount(SPECIAL_PAYROLL_LIABILITIES);
    // The items refer to the accounts, so a failure there ends it. Without create the result tells
    // only how the accounts went.
    return status.Succeeded() && create ? CreateMissing(federal) : status;
}

Util::Status SetStartupDDItem() {
    constexpr int settingUpDirectDeposit = 8;
    const Working working(Strings::payrollWorking, settingUpDirectDeposit);
    const auto deposit = std::span(StartupPayItemTable).last(1);
    // A quick look before any account is made. CreateMissing looks again once it has the lock.
    if (Exists(deposit.front())) return {};
    const Util::Status status = MakeAccount(SPECIAL_DIRECT_DEPOSITS);
    return status.Succeeded() ? CreateMissing(deposit) : status;
}

bool OVPMaybeAddNewItem(bool ask, PayItemTypeType type, const StateType* state,
                        const char* stateText) {
    constexpr int addToList = 25, withholdingName = 14;
    if (!CPayItemTypeType(type).IsStateRec()) return false;
    // The state is read without a test, so the pointer must not be null for a type that belongs to
    // a state.
    if (CCPayItem::ValidateStateName(type, *state)) return true;
    if (!ask) return false;
    // The default names of the state taxes must stand in the order of their types: withholding has
    // entry 14, and the type after it 15.
    const std::string name =
        stateText + (" - " + DefaultName(withholdingName + type - PAYITEM_STATE_WITHHOLDING));
    const std::string list = Text(Strings::listTitles, CCPayItem::info.listTitle);
    if (!OVConfirmMsgO("", Text(Strings::questions, addToList, list, name).c_str())) return false;
    CCPayItem item(newRecNum, featureSeparateEdit);
    if (!TakenOrTold(item, {item.SetState(*state)})) return false;
    item.AddNewItem(ViewOf(type), nullptr);
    // The person may leave without saving, and the item is then still new, which counts as no.
    return item.IsNotNew();
}

bool OVPPayItemWizard() {
    CCPayItem item(newRecNum, featureSeparateEdit);
    CCPayItemEditStateType(&item).CreateWizard(0);
    return true;
}

bool OVPayItemsHaveStateID(bool) {
    constexpr int itemsWithoutID = 185;
    std::string names;
    ForEachPayItem(ViewOf(PAYITEMS_WITH_LIABILITY), [&](const CCPayItem& item) {
        if (item.GetPayItemType() != PAYITEM_FEDERAL_TAX && item.GetOnPayrollService() &&
            !*item.GetStateID()) {
            // Each name brings its line break along, so the list can follow the message's own text
            // directly. One message tells of all items after the walk.
            names += std::string("\n") + item.GetName();
        }
    });
    if (!names.empty()) OVInfoMsgO(Text(Strings::payrollLabels, itemsWithoutID, names).c_str());
    return false;
}

bool RewriteFUTA(bool credit) {
    CCPayItem futa;
    futa.FindSpecialPayItem(SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
    if (futa.IsNotValid()) {
        ErrorHandler(PayItemWizard::errors, PayItemWizard::federalTaxIsMissing);
        return false;
    }
    LockReturnInfoType info;
    const ElementWriteLock lock(futa, &info);
    if (!lock) EdListTellWhyLocked(info, futa.GetList(), nullptr);
    if (!lock || Result::Failed(futa.SetFUTA_Credit(credit))) return false;
    // Done after the credit is set and before the write, so that the rate and limit are saved
    // together with it.
    futa.SetupRateAndLimit(GetSystemDate());
    return futa.WriteToDisk();
}

std::int32_t PayItemConvertCrit(std::int32_t criterion) {
    constexpr int title = 171, noLongerExists = 172;
    // Values below 1 are passed on as they are. This also matters further down, where an entry
    // that is no number is read as 0 and so can't match.
    if (criterion < 1) return criterion;
    const toml::table* criteria = GetOVPInstance()->Find("defaultcriteria", EL_PAYITEM);
    const toml::array* retired = criteria ? (*criteria)["retired"].as_array() : nullptr;
    if (!retired || std::ranges::none_of(*retired, [=](const toml::node& value) {
            return value.value_or(0) == criterion;
        })) {
        return criterion;
    }
    OVWarnMsgWithHelpO(Text(Strings::payrollRefusals, title).c_str(),
                       Text(Strings::payrollRefusals, noLongerExists).c_str(), "");
    return 0;
}

bool DoFastPIHelp() {
    // With an error code the reading of the link doesn't throw. If it fails, the path is empty and
    // the page is looked for relative to the working directory.
    std::error_code unknown;
    const std::string page =
        std::filesystem::read_symlink("/proc/self/exe", unknown).parent_path() / "Components" /
        "Payroll" / "SamplePayItems.htm";
    CArguments arguments;
    arguments.PutString("url", page);
    arguments.PutString("ShowNavigationBar", "0");
    arguments.PutString("Width", "620");
    arguments.PutString("Height", "460");
    arguments.PutString("EnableF5", "n");
    arguments.PutString("ShowStatusBar", "0");
    AppShellBrowserBuilder browser("DoFastPIHelp");
    if (Result::Failed(browser.StartCEFBrowsing(page, 0, 0, arguments))) {
        // When the built-in browser doesn't start, the same page is opened with the other one.
        OVWebBrowser().Navigate(page);
        browser.EnableCEFBrowserTracking("IE_BROWSING", "DoFastPIHelp", page);
    }
    return true;
}

bool VerifyAllPayrollItems() {
    // A list without a cache isn't loaded for this; there is nothing to verify then.
    if (GetPayItemListPtr()->GetCache()) EdListVerify(GetPayItemListPtr(), true);
    return false;
}
