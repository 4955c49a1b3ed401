// What uses a name, and what becomes of that when the name is hidden, deleted or merged.
#include "frame/element_dump.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/home_currency.h"
#include "lists/customfields/percent_complete.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/merged_names.h"
#include "lists/names/tax_accounts.h"
#include "lists/small/el_csrep.h"
#include "platform/bankwire/aliases.h"
#include "platform/bankwire/payees.h"
#include "platform/cardgate/authorizations.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/references.h"
#include "platform/extrapack/notepad.h"
#include "platform/extrapack/trip_query.h"
#include "platform/jobclock/time_activities.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/rowcellar/ship_to_rows.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/wagelink/employee_rules.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/pay_item_vendors.h"

using namespace OvEnumerations;

namespace {

// Finds out what still holds on to a name, and carries out hiding, deleting and merging it. The
// checks rest on Find, which only asks whether a matching transaction exists and gives nothing
// when the query fails; all of its callers but ElementHasMemorizedTransactions take that for a
// yes, so that an unreadable file doesn't make a name look free. Delete and Merge pass one status
// from step to step, and after a failure the remaining steps are skipped. Payees and online
// banking are told only once those steps have succeeded. Merge runs in a database transaction that
// it commits at the very end.
constexpr TransactionUse offer{.hideMessage = 15020,
                               .hideAction = 20,
                               .inactiveMessage = 15005,
                               .inactiveAction = 7,
                               .help = "HAP_LIST_NAME_IN_USE_CANT_DELETE"};
// Message numbers for the refusals of InUse. They go to OVWarnMsgO as they are, except
// preferredVendor, which is looked up among the refusal texts because the name of an item has to
// be put into it.
enum Warning : int {
    agencyOfTaxItem = 220,
    inMemorized = 223,
    inPayrollItem = 628,
    repInUse = 4166,
    amountsReserved = 4167,
    preferredVendor = 1736,
    alternateVendor = 1786,
};

// Lines have one column for names of all types.
constexpr int lineName = QueryColumn::lineCustomer;

// Whether a transaction has the name in the column, and the flag if one is given. Memorized ones
// count only when that is the flag. Nothing when the query fails, which is logged.
std::optional<bool> Find(const CName& name, int column, int flag, const char* what) {
    DQEWrapper query;
    query.SetSelect(QueryColumn::line);
    query.SetStatement(column, DQE::equal, name.GetRecNum());
    // Zero means no flag, and then the column alone decides. As memorized transactions stay out
    // unless asked for, a caller that cares about both kinds has to call twice, as
    // IsUsedInSalesTransactions does with 0 and lineMemorized.
    if (flag) query.SetStatement(flag, DQE::equal, true);
    if (flag == QueryColumn::lineMemorized) query.SetTrans(DQE::withMemorized);
    query.SetExists(true);
    const Util::Status status = query.DoQuery();
    if (status.Succeeded()) return query.ResultExists();
    // Starts at 0 so that the log shows a defined sub id even if the status has no such attribute.
    long detail = 0;
    status.GetLongAttribute("DMExtendedError", detail);
    Util::Ops::Log(Util::Ops::hardError,
                   std::string(what) + ", error id: " + std::to_string(status.GetCode()) +
                       ", sub id: " + std::to_string(detail) + ", '" + status.GetMessage() + "'");
    // Empty is not the same as false: the caller decides with value_or what a failed query counts
    // for.
    return {};
}

bool HasTimeActivities(const CName& name) {
    std::vector<int> ids;
    // A search that fails counts as a hit, in keeping with the value_or(true) beside it in
    // ElementHasTargets.
    return TimeActivityDataType::Find(name.GetRecNum(), ids).Failed() || !ids.empty();
}

// Shared by ElementHasMemorizedTransactions and InUse, so this entry in the log may stem from
// either.
constexpr char memorizedFailure[] =
    "CName::InUse: Query failed checking for names in use on memorized transactions";

Util::Status DeletePayrollYears(int employee) {
    constexpr int years = 100;
    const auto* files = GetPPayrollDynPrefs();
    // Without the preferences the files can't be found. The refusal makes Delete stop before it
    // has removed anything.
    if (!files) return DBMgr::RefuseWithoutFile();
    Util::Status status;
    for (int slot = 0; slot < years; ++slot) {
        // Each slot gives two pairs of year and file, one for the year-to-date records and one for
        // the W2 records. The employee's own record number is the key in every one of these files.
        for (const auto& [year, file] :
             {std::pair{files->GetYTDRefsYear(slot), files->GetYTDRefsRecNum(slot)},
              {files->GetW2RefsYear(slot), files->GetW2RefsRecNum(slot)}}) {
            // Year 0 marks an unused entry. After a failure the loops run on without deleting, so
            // the status returned is that of the first failure.
            if (year == 0 || status.Failed()) continue;
            status = DBRecord(static_cast<short>(file), employee).Delete();
        }
    }
    return status;
}

// The ship-to addresses that a merge takes along.
Util::Status AddShipTos(const CName& from, CName& survivor) {
    if (!from.ReadShipToAddresses()) return Refuse(Refusal::unreadable);
    // A job that merges with a name below the same root customer brings no addresses along, and
    // that counts as success.
    if (from.IsJob() && from.GetParentRoot() == survivor.GetParentRoot()) return {};
    // Taken before the survivor's addresses are read, so that what is read can't be changed by
    // others before it is written back. It is released when the function is left, on the failing
    // paths too.
    const ElementWriteLock lock(survivor);
    if (!lock) return ExplainRefusedLock();
    if (!survivor.ReadShipToAddresses()) return Refuse(Refusal::unreadable);
    auto at = from.GetShipToAddressHead();
    while (const Address* stored = from.GetNextShipToAddress(at)) {
        // A customer brings all its addresses, a job only its default one. Of a job with three
        // addresses whose second is the default, just that second one is added.
        if (from.IsJob() && !from.IsShipToDefaultAt(stored->GetRecNum())) continue;
        // In a damaged file it may have lost its name.
        Address address = *stored;
        if (!address.HasName()) survivor.SuggestNewShipToAddressNameAndRecNum(address);
        // One whose name the survivor has is dropped, as the person was told.
        if (Result::Failed(survivor.ValidateShipToAddressForAdd(address))) continue;
        const ResultCode added = survivor.AddShipToAddress(address);
        if (Result::Failed(added)) return Refuse(added);
    }
    // If every address was skipped, the survivor is unchanged and isn't written at all.
    return !survivor.IsDirty() || survivor.WriteToDisk()
               ? Util::Status()
               : CName::GetLastFailure(Refusal::notMerged);
}

Util::Status MergeReps(CSalesRep& merged, CSalesRep& survivor) {
    // Transactions and lists are turned over to the surviving rep first. Deleting the merged one
    // before that would leave them naming a rep that is gone.
    Util::Status status = ReplaceInTransactions(merged, survivor);
    if (status.Succeeded()) status = ReplaceInLists(merged, survivor);
    if (status.Failed()) return status;
    // Sent before the deletion, while the merged rep that it points to still exists.
    CNotifyDataEdListElement{elementMerged, merged.GetList(), &merged, &survivor}.NotifyAll();
    return merged.DeleteElement(true) ? status : CName::GetLastFailure(Refusal::notMerged);
}

}  // namespace

// Use.

bool CName::ElementHasTargets() const {
    constexpr char failure[] =
        "CName::ElementHasTargets: Query failed checking for names in use on transactions";
    // A name that was never saved can't be named anywhere, so no query is run for it. For others
    // the first hit ends the search, and a failed query counts as a hit.
    return IsNotNew() && (Find(*this, lineName, 0, failure).value_or(true) ||
                          Find(*this, QueryColumn::shipToName, 0, failure).value_or(true) ||
                          CTripQuery::IsInUse(*this) || HasTimeActivities(*this));
}

bool CName::ElementHasMemorizedTransactions() const {
    // The types that support currencies are also the ones expected here. Any other type is logged
    // as an error and answered with false, without a query.
    if (!IsMultiCurrencySupported()) {
        Util::Ops::Log(Util::Ops::hardError,
                       "EL_NAME NameType which can't have memorized transaction encountered");
        return false;
    }
    // Unlike in InUse, a failed query gives false here, so false may also mean that nothing could
    // be found out.
    return Find(*this, lineName, QueryColumn::lineMemorized, memorizedFailure).value_or(false);
}

unsigned char CName::IsUsedInSalesTransactions() const {
    const auto isUsed = [&](int flag) {
        return Find(*this, QueryColumn::lineItemVendor, flag,
                    "CName::IsUsedInSalesTransactions: Query failed checking for vendor usage")
            .value_or(true);
    };
    // Types other than vendor are answered without a query. The second query is needed because the
    // first leaves memorized transactions out.
    return GetType() == NAME_VENDOR && (isUsed(0) || isUsed(QueryColumn::lineMemorized));
}

bool CName::InUse(unsigned char showMessages) {
    // Passes the finding on unchanged, so it can stand inside a condition. With showMessages off
    // the checks are the same, only silent.
    const auto warns = [&](bool isUsed, Warning warning) {
        if (isUsed && showMessages) OVWarnMsgO(warning);
        return isUsed;
    };
    CSalesRep rep(0, featurePlain);
    // Being a rep isn't enough: the rep itself must be in use or open for editing. The result is
    // kept and tested only after the tax item check, so a vendor that is both a rep in use and a
    // tax agency gets both warnings.
    const bool isRep =
        warns(FindAssociatedSalesRep(&rep) && (rep.InUse(false) || rep.IsSalesRepBeingEdited(0)),
              repInUse);
    const bool isVendor = GetType() == NAME_VENDOR;
    if (warns(isVendor && IsUsedInTaxItem(), agencyOfTaxItem) || isRep) return true;
    if (isVendor && IsUsedAsPrefVendor()) {
        // The list is searched again for the first item that names this vendor, as the message has
        // to mention it.
        const std::string item = NameOfFirstNaming(*GetItemListPtr(), *this);
        if (showMessages) OVWarnMsgO(Text(Strings::refusals, preferredVendor, item).c_str());
        return true;
    }
    if (isVendor && (warns(IsUsedAsAltVendor(), alternateVendor) ||
                     warns(VendorNameUsedInPayItem(*this), inPayrollItem))) {
        return true;
    }
    if (warns(CardAuthorizations::HasOpenAuthorizations(*this), amountsReserved)) return true;
    // The only refusal that comes with an offer. Even if the person accepts it and the name
    // becomes inactive, the answer stays true, since the name must not be deleted.
    if (ElementHasTargets() || IsUsedInSalesTransactions()) {
        if (showMessages) OfferInsteadOfDeleting(*this, offer);
        return true;
    }
    const auto isMemorized = [&](int column) {
        return Find(*this, column, QueryColumn::lineMemorized, memorizedFailure).value_or(true);
    };
    // Reached only when no ordinary transaction uses the name. Both columns are checked, as a
    // memorized transaction may name it just as the ship-to name.
    return warns(isMemorized(lineName) || isMemorized(QueryColumn::shipToName), inMemorized);
}

// The person may answer by making the name inactive, which another element of it then does.
bool CName::InUse(unsigned char showMessages) const {
    return CName(GetRecNum(), featurePlain).InUse(showMessages);
}

bool CName::UsedInTarg(TargType* line) const { return line->GetName() == *this; }

bool CName::UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) {
    return NamedIn<TargType>{&TargType::GetName, &TargType::SetName}.Replace(*line, *this,
                                                                             replacement);
}

// Of the master only the ship-to name is replaced. The names on its lines are the task of
// UpdateItemInTarg.
bool CName::UpdateItemInMaster(MasterType* master, CAbstractEdListElement& replacement) {
    return NamedIn<MasterType>{&MasterType::GetShipToName, &MasterType::SetShipToName}.Replace(
        *master, *this, replacement);
}

unsigned char CName::IsThereAnActiveElement(short view) {
    CName name(featurePlain);
    // Hidden names are left out and the first hit is enough, so the list isn't walked to its end.
    return EdListViewIter(name.GetList(), view, withoutHidden, &name).First();
}

// Hiding and deleting.

bool CName::CanHide() const {
    constexpr int hasBalance = 715;
    // The person is asked only if the type supports currencies and the total balance isn't zero.
    // Otherwise the name may be hidden without a question.
    return !IsMultiCurrencySupported() || GetTotalEndingBal().IsZero() ||
           OVConfirmMsgO(
               "",
               Text(Strings::refusals, hasBalance, Text(Strings::nameTypes, GetType())).c_str());
}

ResultCode CName::SetIsHidden(unsigned char hidden, CBFunctor0 sender) {
    const ResultCode result = TreeElement::SetIsHidden(hidden, sender);
    if (Result::Failed(result)) return result;
    // Only hiding cuts the online banking ties; showing the name again doesn't bring them back
    // here. The payroll mark below is set in both directions.
    if (hidden && IsNotNew()) OLB_HandleNameDelete(GetRecNum());
    if (IsEmployee() && PSShouldMarkToSend(PayrollService::assisted))
        CPayrollEmployee::DownCast(*this).SetToSend(true);
    return result;
}

ResultCode CName::IsDeferredDeleteOK() const {
    CSalesRep rep(0, featurePlain);
    // A rep that is itself marked for deletion doesn't stand in the way.
    return FindAssociatedSalesRep(&rep) && !rep.GetMarkedForDeletion() ? Result::fail : Result::ok;
}

// The service gives its id to an employee once it knows of that one.
Util::Status CName::PayrollServiceDeleteEmp() {
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(*this);
    const int id = employee.GetPayrollServiceID();
    // All conditions must hold before the deletion is logged. An employee with id 0 was never
    // known to the service, so there is nothing to tell and the result is success.
    const bool isTold =
        EmployeeManagement::SubscriptionDrivenBehaviors().ShouldAddEmployeeToDeletedLog() &&
        id != 0 && !WagelinkEmployeeIsNew(employee) && !PayrollServiceDownloadingData();
    return isTold ? CWagelinkDeletedItemsLog().AddEmployee(id) : Util::Status();
}

Util::Status CName::ReleaseTaxAccounts() {
    if (!SeedbankCachedValues::UsingExtendedTaxModel() || GetType() != NAME_VENDOR) return {};
    std::vector<int> accounts;
    // The accounts are collected first and then opened one by one, so the updates don't disturb
    // the search.
    const Util::Status found = GetNaming(*GetAccntListPtr(), *this, accounts);
    if (found.Failed()) return found;
    for (const int recNum : accounts) {
        CAccnt account(recNum, featurePlain);
        // An account may name the vendor for another reason; only its tax agency is replaced.
        if (account.GetTaxAgency() != *this) continue;
        if (!account.AcquireInternalLock(nullptr)) return ExplainRefusedLock();
        const CName other(FindAgencyOwedOn(recNum, *this), featurePlain);
        const bool isWritten = UpdateAccountTaxAgency(account, other);
        // Released before the result is looked at, so that a failed update doesn't leave the
        // account locked.
        account.ReleaseInternalLock();
        if (!isWritten) return GetLastFailure(Refusal::notDeleted);
    }
    return {};
}

bool CName::Delete() {
    const int recNum = GetRecNum();
    Util::Status status = IsEmployee() ? DeletePayrollYears(recNum) : Util::Status();
    if (status.Succeeded() && IsEmployee()) status = PayrollServiceDeleteEmp();
    if (status.Succeeded()) status = DeleteNameContacts();
    // From here down to the tax accounts, each step runs only if all before it succeeded. The name
    // itself is still there after a failure, so the person can try again.
    if (status.Succeeded()) status = RowcellarShipToList::Expire(recNum);
    if (status.Succeeded()) status = NotepadDelete(*this);
    if (status.Succeeded() && GetType() == NAME_CUSTOMER) {
        status = PercentCompleteMgr().RemoveRecord(recNum);
    }
    if (status.Succeeded()) status = ReleaseTaxAccounts();
    if (!Succeeded(status)) return false;
    // These calls give no result that is checked, so they wait until no earlier step can refuse
    // any more. The element goes last, as they still need it.
    DeletePayee(*this);
    OLB_HandleNameDelete(recNum);
    OnlineBanking::AliasMgr::HandleNameDelete(recNum);
    return TreeElement::Delete();
}

// Merging. This element may have the survivor's name and place by now.

CanMergeTag CName::CanMerge(CAbstractEdListElement& target, long& reason) const {
    if (TreeElement::CanMerge(target, reason) == mergeRefused) return mergeRefused;
    const CName survivor(target.GetRecNum(), featurePlain);
    const CName* old = GetOldName();
    // The first rule that applies gives the reason. It is written only on refusal and tested
    // against 0 at the end, so a value left in it on entry would count as a refusal too.
    if (SeedbankCachedValues::UsingExtendedTaxModel() &&
        (GetIsTaxAgency() || survivor.GetIsTaxAgency())) {
        reason = NameResult::taxAgencyMerged;
    } else if (UsesCurrencies() && !AreSameCurrency(GetCurrency(), survivor.GetCurrency())) {
        reason = NameResult::mergedCurrenciesDiffer;
    } else if (GetHasEstimate() && (survivor.GetHasEstimate() || survivor.HasChildren())) {
        reason = NameResult::estimatesMerged;
    } else if (IsOnlinePayee(*this) && AnyPaymentsForPayee(*this, unsentPayments)) {
        reason = NameResult::onlinePaymentsMerged;
    } else if ((old ? old : this)->FindRootRecNum() != survivor.FindRootRecNum() &&
               GetRootDependencyCount() != 0) {
        reason = NameResult::dependsOnRoot;
    }
    return reason == 0 ? mergeAllowed : mergeRefused;
}

BOConfirmType CName::ConfirmMerge(const CAbstractEdListElement& target,
                                  _BOEDLConfirmMergeType kind) {
    constexpr int keepsItsOwn = 132;
    EDLConfirm& confirm = *GetEdListConfirm();
    const CName stored(GetRecNum(), featurePlain), survivor(target.GetRecNum(), featurePlain);
    // Added before the base class asks its question, so that the person reads what will be lost
    // before answering.
    if (const std::string lost = GetLostToMerge(*this, survivor); !lost.empty()) {
        confirm.AddMergeRemark(
            Text(Strings::moreSaveQuestions, keepsItsOwn, survivor.GetName(), lost));
    }
    const BOConfirmType answer = TreeElement::ConfirmMerge(target, kind);
    if (answer != confirmYes) return answer;
    // Kept in the workspace for Merge, which hands it to FillGapsByMerge. It is set on every
    // confirmed merge, so an earlier yes doesn't linger when there aren't two tax numbers.
    GetWorkspace().givesTaxNumber =
        HaveTwoTaxNumbers(*this, survivor) &&
        confirm.AskToTakeOtherTaxNumber(
            survivor.GetName(), ShowLastDigits(std::string(GetTaxID())).c_str()) == confirmYes;
    // The question about ship-to addresses comes only when the merge arose from an equal name, the
    // type supports currencies and the two belong to different root customers.
    if (kind != mergeSameName || !IsMultiCurrencySupported() ||
        stored.FindRootRecNum() == survivor.FindRootRecNum()) {
        return answer;
    }
    for (const auto& [number, address] : stored.GetShipToAddresses().list) {
        // One address name that the survivor has too is enough to ask, and the answer covers all
        // of them. AddShipTos later leaves such addresses out.
        if (survivor.ShipToAddressExist(address, compareName)) {
            return confirm.AskMergeWithDupShipTo(survivor.GetName());
        }
    }
    return answer;
}

// The engine moves what transactions, lists, trips and preferences name.
bool CName::Merge(CAbstractEdListElement& target) {
    constexpr int working = 11;
    DBMgr::DMTransactionHelper transaction;
    // What the file holds now, kept because the reps, ship-to addresses and payee are still needed
    // after the element has been merged away.
    const CName stored(GetRecNum(), featurePlain);
    // While the merge was being confirmed, somebody may have used the name in its former currency.
    CatchUpWithFile();
    const ResultCode currency = CheckCurrencyStillFits(*this, &stored);
    if (Result::Failed(currency)) return Succeeded(Refuse(currency, *this));
    CName survivor(target.GetRecNum(), featurePlain);
    CSalesRep rep(0, featurePlain), survivingRep(0, featurePlain);
    const bool bothAreReps =
        stored.FindAssociatedSalesRep(&rep) && survivor.FindAssociatedSalesRep(&survivingRep);
    // Asked before MergeInto, since afterwards the transactions name the survivor and the query
    // would find nothing. If it fails, the documents are updated anyway.
    const bool anyAttachments =
        Find(*this, lineName, QueryColumn::hasAttachment, "CName::Merge: Query failed")
            .value_or(true);
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) {
        status = FillGapsByMerge(*this, survivor, GetWorkspace().givesTaxNumber);
    }
    // Memorized transactions take over what the survivor has by now, and name it only afterwards.
    if (status.Succeeded()) status = MTransFollowName(stored, survivor);
    // Early returns like this one leave without reaching Commit at the end.
    if (!Succeeded(status) || !MergeInto(target, working)) return false;

    if (bothAreReps) status = MergeReps(rep, survivingRep);
    if (status.Succeeded() && IsMultiCurrencySupported()) status = AddShipTos(stored, survivor);
    if (!Succeeded(status)) return false;
    MergePayee(stored, survivor);
    OLB_HandleNameMerge(GetRecNum(), survivor.GetRecNum());
    OnlineBanking::AliasMgr::HandleNameMerge(GetRecNum(), survivor.GetRecNum());
    if (anyAttachments) UpdateDocManForMerge(target, true);
    return Succeeded(transaction.Commit());
}

ResultCode CName::MergeAndSave(const CName& survivor) {
    // In server mode nobody can be asked about ship-to addresses with equal names, so the yes is
    // set beforehand if the caller has allowed it.
    if (IsServerMode(true) && m_okToMergeWithDupShipTo) {
        GetEdListConfirm()->SetDefaultMergeWithDupShipTo(confirmYes);
    }
    return TreeElement::MergeAndSave(survivor);
}

Util::Status CName::CheckandUpdateTxnItemVendorID(CAbstractEdListElement& survivor,
                                                  bool memorized) const {
    if (GetType() != NAME_VENDOR) return {};
    return ChangeTargs(*this, [&](TargType& line) {
        // One call changes either the memorized lines or the others, never both. To cover the two
        // kinds it has to be called once with each value.
        return line.GetMaster().GetMemorized() == memorized &&
               NamedIn<TargType>{&TargType::GetTxnItemVendor, &TargType::SetTxnItemVendor}.Replace(
                   line, *this, survivor);
    });
}
