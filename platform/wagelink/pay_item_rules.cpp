/*
 * Refuses edits to payroll items that would contradict what the assisted service already holds,
 * and queues for sending what such an edit touches. The refusals rest on whether an item has been
 * sent and whether a tax is on the service, and both tests answer false unless the service is
 * running and no download is under way. Marking goes from the item to the employees that name it
 * and then, if asked, to its transactions, within one database transaction.
 */
#include "platform/wagelink/pay_item_rules.h"

#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/payroll_employee.h"
#include "platform/wageworks/tax_table.h"

using namespace PayrollService;

namespace {

enum Warning : short {
    mergesSentItem = 1902,
    changesSentID = 1903,
    needsID = 1904,
    changesSentTracking = 1905,
    trackingNotServed = 1906,
    taxabilityIsServices = 1907,
};

// A download suspends these rules, since the provider's own data must get in without being
// refused. Being signed up isn't enough: the service has to be running.
bool IsActive() {
    return !PayrollServiceDownloadingData() && PSTestServiceStatus(assisted, isActive);
}

// Hands the condition back unchanged, so that a rule can warn and answer in one return statement.
bool RefuseIf(bool isRefused, Warning why) {
    if (isRefused) WarnOfPayroll(why);
    return isRefused;
}

bool IsSent(const PayrollServiceItem& item) {
    return IsActive() && !WagelinkPayrollItemIsNew(item);
}
bool IsServed(const PayrollServiceItem& tax) {
    return IsActive() && tax.GetServiceFacts().isOnService;
}

// Gathers the record numbers first, then locks, marks and writes one employee after the other. It
// stops at the first failure, and the caller then doesn't commit.
Util::Status MarkEmployees(const ElementRef& item) {
    EdListTag* names = EdListTypeToList(OvEnumerations::EL_NAME);
    const auto named = EdListInstantiateClass(EdListTypeToList(item.GetEdListType()),
                                              item.GetRecNum(), featurePlain);
    std::vector<int> employees;
    if (const Util::Status status = GetNaming(*names, *named, employees); status.Failed()) {
        return status;
    }
    for (const int recNum : employees) {
        const auto name = EdListInstantiateClass(names, recNum, featurePlain);
        // Held to the end of this turn of the loop, so that it covers both the marking and the
        // write.
        const ElementWriteLock lock(*name);
        if (!lock) return ExplainRefusedLock();
        const ResultCode marked =
            CPayrollEmployee::DownCast(dynamic_cast<const EmployeeHolder&>(*name)).SetToSend(true);
        if (Result::Failed(marked)) return Refuse(marked);
        if (!name->WriteToDisk()) return name->GetLastFailure(Refusal::restNotSaved);
    }
    return {};
}

// The callback only collects record numbers, and skips the lines of memorized transactions. A
// transaction with two lines for the item is collected twice, which does no harm because
// AddPending ignores a pair that already waits.
Util::Status MarkTransactions(const ElementRef& item) {
    std::vector<int> transactions;
    Util::Status status = ChangeTargs(item, [&](TargType& line) {
        if (!line.GetMaster().GetMemorized()) transactions.push_back(line.GetMasterRecNum());
        return false;
    });
    // Once the status has failed, in ChangeTargs or here, the remaining turns do nothing.
    for (const int transaction : transactions) {
        if (status.Succeeded()) status = AddPending(changedTransaction, transaction);
    }
    return status;
}

}  // namespace

int TakePayrollItemID(PrefsTag& preferences) {
    // Counting starts at 1, which keeps 0 for an item without a number.
    if (preferences.GetLocalNextPayrollItemID() == 0) preferences.SetLocalNextPayrollItemID(1);
    const int id = preferences.GetLocalNextPayrollItemID();
    preferences.IncLocalNextPayrollItemID();
    return id;
}

bool WagelinkPayrollItemIsNew(const PayrollServiceItem& item) {
    const int id = item.GetServiceFacts().serviceID;
    // One stored number is enough to tell sent from new. If the last item sent is 40, an item
    // numbered 40 is sent, while 41 and 0 are new.
    return id == 0 || id > GetLastItemSent();
}

ResultCode PSMarkToSend(PayrollServiceItem& item) {
    return PayrollServiceDownloadingData() ? Result::ok : item.MarkToSendToPayrollService();
}

// Succeeds without doing anything while the service is inactive. AddPending opens a transaction
// helper of its own inside this one.
Util::Status PSMarkEmpAndTxForPayItem(const PayrollServiceItem& item, bool transactions) {
    if (!IsActive()) return {};
    const ElementRef named = item.GetServiceFacts().item;
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = MarkEmployees(named);
    if (status.Succeeded() && transactions) status = MarkTransactions(named);
    return status.Succeeded() ? transaction.Commit() : status;
}

bool PSRestrictMergePayrollItems(const PayrollServiceItem& item, const PayrollServiceItem& target) {
    // Only a merge of two sent items is refused; if either is still new, it goes through.
    return RefuseIf(IsSent(item) && IsSent(target), mergesSentItem);
}

bool PSRestrictPayLiabPayItem(const PayrollServiceItem& item, DateType32) { return IsServed(item); }

bool PSRestrictChangePayItemStateID(const PayrollServiceItem& item, bool tell) {
    // An ID that is still empty can be filled in even after the tax was sent. With `tell` off the
    // caller gets the same answer without a warning.
    const bool isRefused = IsServed(item) && IsSent(item) && item.GetServiceFacts().hasStateID;
    return tell ? RefuseIf(isRefused, changesSentID) : isRefused;
}

bool PSRestrictNonEmptyPayItemStateID(const PayrollServiceItem& item, short) {
    const PayrollServiceItem::Facts facts = item.GetServiceFacts();
    return RefuseIf(IsServed(item) && !facts.isFederalTax && !facts.hasStateID, needsID);
}

ResultCode PSRestrictPItemW2Tracking(const PayrollServiceItem& item) {
    return RefuseIf(IsSent(item), changesSentTracking) ? Result::fail : Result::ok;
}

bool PSRestrictW2TrackingForPayItemType(int, W2TrackingTypeType tracking) {
    const CTaxTable* table = CTaxTable::GetTaxTable();
    // Without a tax table, or for a tracking that the table doesn't have, nothing is refused.
    const CTaxTrackInfo* info = table ? table->FindTracking(tracking) : nullptr;
    return RefuseIf(info && !info->isOnService && IsActive(), trackingNotServed);
}

ResultCode PSRestrictPItemTaxability(const PayrollServiceItem& item, const PayrollServiceItem& tax,
                                     short, bool) {
    // The two functions take their arguments in opposite order. The warning is given by the one
    // called here.
    return PSRestrictGrossAffectsPItem(tax, item) ? Result::fail : Result::ok;
}

bool PSRestrictGrossAffectsPItem(const PayrollServiceItem& tax, const PayrollServiceItem& item) {
    // All three must hold, so a new item can still be made to affect a tax that was sent.
    return RefuseIf(IsServed(tax) && IsSent(tax) && IsSent(item), taxabilityIsServices);
}

bool PSRestrictPItemDefaultTaxabilityButton(const PayrollServiceItem& item) { return IsSent(item); }

bool PSAllowTaxabilityConfirmation(const PayrollServiceItem&) {
    return !PayrollServiceDownloadingData();
}
