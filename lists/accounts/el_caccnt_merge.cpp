// What refers to an account: whether there is anything, so that it can't be deleted, and how all of
// it moves to another account when two become one.
#include <set>

#include "lists/accounts/el_accnt.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/names/el_cname.h"
#include "lists/names/tax_accounts.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/el_pitem_services.h"
#include "platform/attachdesk/attachments.h"
#include "platform/basekit/enumerate.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/companyset/multi_entity.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entryline/reconciliation.h"
#include "platform/entrymill/balances.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/name_account_association.h"
#include "platform/entrymill/references.h"
#include "platform/entrymill/sales_tax_vendor.h"
#include "platform/entrymill/transactions.h"
#include "platform/extrapack/form_1099.h"
#include "platform/formsmith/screen.h"
#include "platform/hostframe/closed_books.h"
#include "platform/queryforge/canned_query.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/seedbank/tax_lines.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;

namespace {

// Decides whether an account may be deleted, hidden or merged, and carries out the merge. InUse
// and CanMerge go through what can refer to an account, such as items, reimbursements,
// preferences, payroll, sales tax and online banking, and stop at the first objection. A merge
// runs from CanMerge and ConfirmMerge to Merge, which checks the currency again and calls _Merge.
// There the lines, preferences, reconciliation, role, stock and lists move one after the other
// inside one transaction, which is committed only if each step succeeded. This constant tells
// IsUsedInTransactions which column to search and which messages to show for accounts.
constexpr TransactionUse transactionUse{
    .column = QueryColumn::lineAccount,
    .inHeader = false,
    .hideMessage = 15021,
    .hideAction = 21,
    .inactiveMessage = 15006,
    .inactiveAction = 8,
    .help = "HAP_LIST_ACCNT_IN_USE_CANT_DELETE",
    .memorizedWarning = 233,
    .hideHelp = "HAP_LIST_HIDE_INACTIVE_ACCNTS",
};

// Why an account is in use: numbered warnings, and texts with a place for a name.
constexpr int usedByItem = 150, receivesReimbursements = 245, usedByPayrollItem = 511,
              usedIn1099 = 610, salesTaxIsOn = 737, payrollIsOn = 738, waitsForBank = 791,
              takesDiscounts = 1184, usedByTaxAgency = 1950, sharedWithOthers = 3007,
              takesPrepayments = 3040;

// Answers true: the account is in use, and here is why.
bool InUseBecause(bool show, const OVMessage& message, const char* title = "",
                  const char* help = "") {
    // The answer is true with or without a message, so that callers can return it directly. A
    // caller that only wants to know passes show as false.
    if (show) OVWarnMsgWithHelpO(title, message, help);
    return true;
}

OVMessage About(const char* name, int list, int entry) { return Text(list, entry, name).c_str(); }

// The three roles count only while payroll is integrated; without it these accounts can be deleted
// and merged as far as this test goes.
bool IsPayrollAccount(const CAccnt& account) {
    return PayrollIsIntegrated() && (account.IsSpecial(SPECIAL_PAYROLL_EXPENSES) ||
                                     account.IsSpecial(SPECIAL_PAYROLL_LIABILITIES) ||
                                     account.IsSpecial(SPECIAL_DIRECT_DEPOSITS));
}

// A valid name isn't enough, since names of other types exist too; the record is opened to see its
// type.
bool IsVendor(const ElementRef& name) {
    return name.IsValid() && CName(name.GetRecNum(), featurePlain).GetType() == NAME_VENDOR;
}

// Sales tax is owed to somebody.
void NameVendor(TargType& line) {
    // A line that already names a vendor keeps it, and so does a line of zero without a name, as
    // nothing is owed there. A line of zero that names somebody other than a vendor still goes on.
    if (IsVendor(line.GetName()) || (line.GetAmount().IsZero() && !line.GetName().IsValid()))
        return;
    const ElementRef other = line.GetSibling().GetName();
    CName vendor(0, featurePlain);
    // The vendor on the other side of the entry is taken first, except in a general journal, where
    // only RebuildSalesTaxVendorName is asked. If that finds nobody, the line keeps the name it
    // has.
    if (IsVendor(other) && line.GetMaster().GetViewType() != TVIEW_GENERALJOURNAL) {
        line.SetName(other);
    } else if (RebuildSalesTaxVendorName(vendor, line)) {
        line.SetName(vendor);
    }
}

// Runs only for reconMerged, that is, when the target has neither lines nor a reconciliation of
// its own that this could overwrite.
Util::Status MoveReconciliation(const CAccnt& source, CAccnt& target) {
    const ElementWriteLock lock(target);
    if (!lock) return ExplainRefusedLock();
    const ResultCode result = ReconMergeAccountsDoMerge(source, target);
    // Returning here keeps a target whose reconciliation was moved only in part from being
    // written.
    if (Result::Failed(result)) return Refuse(result);
    return target.WriteToDisk(writeUserFields | writeInternalFields)
               ? Util::Status()
               : CAccnt::GetLastFailure(Refusal::notMerged);
}

// Where the application looks for one of them, it finds the other and makes no new one. An account
// has one role, so the other keeps its own.
Util::Status HandOverRole(const CAccnt& source, CAccnt& target) {
    // Having nothing to hand over is a success, so the merge goes on. Source with a role and
    // target without one is the only case that writes; if both have roles, the source's role isn't
    // passed on.
    if (source.GetSpecial() == SPECIAL_NONE || target.GetSpecial() != SPECIAL_NONE) return {};
    const ElementWriteLock lock(target);
    if (!lock) return ExplainRefusedLock();
    target.InternalSetSpecial(source.GetSpecial());
    RecountNamesOf(target.GetRecNum());
    return target.WriteToDisk(writeInternalFields) ? Util::Status()
                                                   : CAccnt::GetLastFailure(Refusal::notMerged);
}

// What the items' own library keeps of the accounts for their stock.
Util::Status MoveStock(const CAccnt& source, const CAccnt& target) {
    std::vector<int> items;
    // The status is tested again before each replacement, so after the first failure the remaining
    // items are passed over and that failure is returned.
    Util::Status status = GetNaming(*GetItemListPtr(), source, items);
    for (const int recNum : items) {
        const CItem item(recNum, featurePlain);
        // An item may use the source as its asset account and as its cost account; each is tested
        // by itself, so both are replaced if both match.
        for (const auto& [account, change] : {std::pair{&item.GetInvAccnt(), itemAssetChanged},
                                              std::pair{&item.GetCogsAccnt(), itemCostChanged}}) {
            if (status.Succeeded() && *account == source) {
                // The new account comes before the old one here, the other way round from
                // ReplaceInLists.
                status = ItemReplaceAccnt(item, target, source, change, false);
                ItemHistRegen(item);
            }
        }
    }
    return status;
}

}  // namespace

bool IsReimbursement(const TargType& line) {
    const TViewType view = line.GetMaster().GetViewType();
    // A charge with an item is excluded. Such a line follows its item's account, and only these
    // three kinds of transaction count.
    return line.GetIsReimb() == charges && !line.GetItem().IsValid() &&
           (view == TVIEW_INVOICE || view == TVIEW_SALESRECEIPT || view == TVIEW_STATEMENT);
}

// Other accounts can name this one for different reasons, so the test keeps only those whose
// reimbursement account it is.
bool CAccnt::ReceivesReimbursements() const {
    return AnyNaming<CAccnt>(*this,
                             [&](const CAccnt& other) { return other.GetReimbAccnt() == *this; });
}

unsigned char CAccnt::AccntHasTargets() const {
    // An account that hasn't been saved can't have lines, so no query is run.
    if (IsNew()) return false;
    DQEWrapper query;
    query.SetSelect(QueryColumn::line);
    query.SetStatement(QueryColumn::lineAccount, DQE::equal, GetRecNum());
    query.SetExists(true);
    // An account that may have transactions is treated as one that has.
    return query.DoQuery().Failed() || query.ResultExists();
}

// The account itself is asked first; its parts are searched only if it has no lines.
bool ElementOrSubsHaveTargets(const CAccnt& account) {
    return account.AccntHasTargets() ||
           AnyPart(account, [](const CAccnt& part) { return part.AccntHasTargets(); });
}

// A query that can't be made or run gives false, just like one that finds nothing, so callers
// can't tell a failure from a no.
bool checkIfOldPrepaymentAccount(unsigned long recNum) {
    using Util::Ops::Verify;
    constexpr int salesToPayment = 28, invoiceToPayment = 4;
    const auto pDQE = DQE::DQEFactory::GetDQECannedObject(nullptr, "OldPrepaymentAccountCheck");
    if (!Verify(pDQE != nullptr, "pDQE")) return false;
    pDQE->SetParameter("AccountId", std::to_string(recNum));
    pDQE->SetParameter("SalesToPayment", std::to_string(salesToPayment));
    pDQE->SetParameter("InvoiceToPayment", std::to_string(invoiceToPayment));
    return Verify(pDQE->ExecuteQuery().Succeeded(), "pDQE->ExecuteQuery().Succeeded()") &&
           !pDQE->GetResultSet().empty();
}

bool IsSharedWithOtherCompanies(const CAccnt& account) {
    return MultiEntityDBManager::HasAnyMatchingAccRecords(account.GetRecNum(), account.GetRecNum());
}

bool CAccnt::InUse(unsigned char showMessages) {
    using Strings::furtherRefusals, Strings::refusals;
    // Kept apart from showMessages, because OVPayAccntInUse below is given a pointer to that and
    // may change it.
    const bool show = showMessages;
    if (IsNew()) return false;
    // True only for an account with online services whose recovery check fails.
    const bool isInRecovery =
        GetOnlineEnabled(false) && Result::Failed(InErrorRecovery(1, GetOnlineBankID()));
    // Unsent transactions count only outside recovery, while messages to read or to send count in
    // either case.
    if ((!isInRecovery && OVBAnyUnsentTransForAccnt(*this)) ||
        OVBAnyEmailForAccnt(*this, messageToRead | messageToSend)) {
        return InUseBecause(show, waitsForBank);
    }
    // Recovery alone keeps the account in use, but no message is shown for it here.
    if (isInRecovery) return true;
    const auto isThis = [&](const CAccnt& account) { return account == *this; };
    // The stock accounts of an item count only if it is inventory, an assembly or passed through;
    // for others only the posting account does. The first match ends the search, so one item is
    // named even if many use the account.
    if (AnyNaming<CItem>(*this, [&](const CItem& item) {
            const bool hasStock = item.IsInventoryOrAssembly() || item.GetIsPassedThru();
            if (!isThis(item.GetPostAccnt()) &&
                !(hasStock && (isThis(item.GetInvAccnt()) || isThis(item.GetCogsAccnt())))) {
                return false;
            }
            return InUseBecause(
                show, GetIsTaxAccount()
                          ? About(item.GetTaxAgency().GetName(), refusals, usedByTaxAgency)
                          : About(item.GetName(), refusals, usedByItem));
        })) {
        return true;
    }
    if (ReceivesReimbursements()) return InUseBecause(show, receivesReimbursements);

    const PrefsTag& preferences = Preferences();
    // Sharing and prepayments are looked at only for an account without lines. One that has lines
    // goes straight on to IsUsedInTransactions.
    if (!AccntHasTargets()) {
        if (IsSharedWithOtherCompanies(*this)) {
            return InUseBecause(show, About(GetName(), furtherRefusals, sharedWithOthers),
                                "Intercompany transactions");
        }
        if (preferences.GetPrePaymentAccnt() == ElementRef(*this)) {
            return InUseBecause(show, About(GetName(), furtherRefusals, takesPrepayments),
                                "Delete account");
        }
    }
    if (IsUsedInTransactions(*this, transactionUse, show)) return true;
    if (OVPayAccntInUse(*this, &showMessages)) {
        // Uses showMessages and not show, so that the payroll check can decide whether this
        // message appears. The checks after it go by show again, which is what the caller asked
        // for.
        return InUseBecause(showMessages, About(GetName(), Strings::payroll, usedByPayrollItem));
    }
    if (IsPayrollAccount(*this)) return InUseBecause(show, payrollIsOn);
    if (IsSalesTaxAccount()) {
        // Without the extended tax model the preference for sales tax decides; with it, whether
        // tax is collected through this very account.
        if (!SeedbankCachedValues::UsingExtendedTaxModel()) {
            if (preferences.GetSalesTaxEnabled()) return InUseBecause(show, salesTaxIsOn);
        } else if (CollectsTax(*this)) {
            return InUseBecause(show, About(GetTaxAgency().GetName(), refusals, usedByTaxAgency));
        }
    }
    if (AccntUsedIn1099()) return InUseBecause(show, usedIn1099);
    // The message stands last in the chain, so it appears only if discounts are automatic and this
    // is their account.
    return preferences.GetAutoDiscInPayBills() &&
           preferences.GetDefaultPurchDiscountAccnt() == ElementRef(*this) &&
           InUseBecause(show, takesDiscounts, "", "HAP_BROKEN_LINK");
}

bool CAccnt::Delete() {
    // What names the account without using it names none afterwards.
    const CAccnt none(0, featurePlain);
    // The order matters: preferences let go of the account first, then the record is deleted, then
    // the lists that name it are cleared. Each step runs only if the one before it succeeded.
    if (!Succeeded(PrefAccntDeleted(*this)) || !CAbstractEdListElement::Delete() ||
        !Succeeded(ReplaceInLists(*this, none))) {
        return false;
    }
    // Reached only when the account is gone and nothing in the lists names it, so a failed
    // deletion leaves the online information in place.
    DeleteOnlineInfo();
    DeleteEntitlement(*this);
    return true;
}

ResultCode CAccnt::ValidateIsHidden(unsigned char hidden) {
    return hidden && IsSharedWithOtherCompanies(*this) ? AccntResult::sharedAccountHidden
                                                       : TreeElement::ValidateIsHidden(hidden);
}

bool CAccnt::CanHide() const {
    constexpr int isOnline = 793, isOn1099Forms = 804, hasBalance = 3123, leavesBills = 3151;
    // This only informs; online services don't keep an account from being hidden.
    if (GetOnlineEnabled(true)) OVInfoMsgO(isOnline);
    const auto agrees = [](int question, const std::string& about = "") {
        return OVConfirmMsgO("", Text(Strings::refusals, question, about).c_str());
    };
    // Code goes on without the question.
    const std::string who = GetScreen() ? GetWhoMissesIt() : "";
    if (!who.empty() && !agrees(leavesBills, who)) return false;
    if (AccntUsedIn1099() && !agrees(isOn1099Forms)) return false;
    // Only balance sheet accounts with a balance lead to a question. One at zero, or an account of
    // another type with any balance, may be hidden without it.
    return !DoAccntTypesMatch(GetType(), ACCNT_BALANCE_SHEET) || GetTotalEndingBal().IsZero() ||
           agrees(hasBalance);
}

std::string CAccnt::GetWhoMissesIt() const {
    constexpr int beginBills = 3124;
    constexpr std::size_t mostNamed = 10;
    // A set, so a vendor tied to several of the accounts is named once, and the names come out
    // sorted.
    std::set<std::string> all;
    const auto addVendorsOf = [&](const CAccnt& account) {
        NameAccountAssociationTable::TheTable names;
        names.LoadByAccount(account.GetRecNum()).LogFailure();
        NameAccountAssociationTable::AnElement each;
        // Stops at the first element that can't be read; the vendors found so far are kept.
        for (int at = 0; at < names.NumberInCollection() && names.GetElement(at, each).Succeeded();
             ++at) {
            all.insert(CName(each.name, featurePlain).GetName());
        }
        // Answering false makes AnyPart go on to the next part instead of stopping at the first
        // one.
        return false;
    };
    addVendorsOf(*this);
    AnyPart(*this, addVendorsOf);
    std::vector<std::string> vendors(all.begin(), all.end());
    // Ten names are listed in full. With 13, the first ten stay and "3 more" is added as the
    // eleventh entry.
    if (vendors.size() > mostNamed) {
        const std::size_t others = vendors.size() - mostNamed;
        vendors.resize(mostNamed);
        vendors.push_back(std::to_string(others) + " more");
    }
    // CanHide takes an empty answer to mean that there is nobody to ask about.
    return vendors.empty() ? "" : Text(Strings::refusals, beginBills, AllOf(vendors));
}

void CAccnt::SetHiddenField(FormWinTag* form) {
    const CAccnt& parent = GetParent();
    // A hidden parent hides the account, be it new or old. A visible parent makes only a new
    // account visible; an existing one keeps its setting, as does an account without a parent.
    if (parent.IsValid() && parent.GetIsHidden()) {
        SetIsHidden(true, CBFunctor0());
    } else if (parent.IsValid() && IsNew()) {
        SetIsHidden(false, CBFunctor0());
    }
    FormWinRefreshObj(form, info.hiddenField);
}

CAccnt::AccountMergeReconInfoAction CAccnt::GetAccountMergeReconInfoAction(
    const CAccnt& target) const {
    const bool reconcilable = AccountTypeIsReconcilable(GetType());
    const bool targetIs = AccountTypeIsReconcilable(target.GetType());
    if (!reconcilable && !targetIs) return reconNone;
    // Both must be reconcilable and the target untouched for the reconciliation to move along. A
    // bank-like source merged into an empty account of such a type gives reconMerged; a single
    // line on the target makes it reconCleared.
    return reconcilable != targetIs || target.AccntHasTargets() || ReconAccntHasReconState(target)
               ? reconCleared
               : reconMerged;
}

// This account is the one that disappears and other the one that stays. It must be an account,
// since the cast isn't checked. Reason is set only with a refusal.
CanMergeTag CAccnt::CanMerge(CAbstractEdListElement& other, long& reason) const {
    constexpr int asksForSpecials = 2068;
    auto& target = static_cast<CAccnt&>(other);
    const PrefsTag& preferences = Preferences();
    const auto refuse = [&](ResultCode code) {
        reason = code;
        return mergeRefused;
    };
    // Tests the pair both ways round, as it makes no difference which of the two accounts
    // disappears.
    const auto between = [&](SpecialAccountTypeType a, SpecialAccountTypeType b) {
        return (IsSpecial(a) && target.IsSpecial(b)) || (IsSpecial(b) && target.IsSpecial(a));
    };
    if (IsSharedWithOtherCompanies(*this)) return refuse(AccntResult::sharedAccountMerged);
    if (MayCurrentUserSeeRegister() != target.MayCurrentUserSeeRegister()) {
        constexpr int noRight = 962;
        // Result::fail names no cause, so the text is left in LastFailure before the refusal.
        LastFailure() = Text(Strings::refusals, noRight);
        return refuse(Result::fail);
    }
    // Nothing would tell any more whose reimbursements are whose.
    if (ReceivesReimbursements() && target.ReceivesReimbursements()) {
        return refuse(AccntResult::reimbShared);
    }
    if (AccntUsedIn1099()) return refuse(AccntResult::merged1099);
    if (preferences.GetTrackTime() && IsSpecial(SPECIAL_ESTIMATES)) {
        return refuse(AccntResult::timeTrackingAccountMerged);
    }
    // What is owed on an agency's former account may move to another one for taxes.
    const bool staysOwed =
        !IsSpecial(SPECIAL_SALES_TAX) && !CollectsTax(*this) && target.IsSalesTaxAccount();
    // For example, a tax account that isn't the special one and through which no agency collects
    // may join another tax account; joined to an ordinary account, it is refused while sales tax
    // is on.
    if (IsSalesTaxAccount() && !staysOwed && preferences.GetSalesTaxEnabled()) {
        return refuse(AccntResult::salesTaxAccountMerged);
    }
    if (IsPayrollAccount(*this)) return refuse(AccntResult::payrollAccountMerged);
    if (between(SPECIAL_PURCHASE_ORDERS, SPECIAL_ESTIMATES)) {
        return refuse(AccntResult::purchaseOrdersAndEstimatesMerged);
    }
    if (between(SPECIAL_ESTIMATES, SPECIAL_SALES_ORDERS)) {
        return refuse(AccntResult::estimatesAndSalesOrdersMerged);
    }
    if (between(SPECIAL_PURCHASE_ORDERS, SPECIAL_SALES_ORDERS)) {
        return refuse(AccntResult::purchaseAndSalesOrdersMerged);
    }
    CanMergeTag answer = mergeAllowed;
    const SpecialAccountTypeType special = GetSpecial();
    if (special == SPECIAL_INVENTORY_OFFSET) return refuse(AccntResult::inventoryOffsetMerged);
    // Receivable and payable accounts need no question. For other roles it is put only if the
    // one-time message hasn't been dealt with; otherwise the answer stays mergeAllowed.
    if (special != SPECIAL_NONE && special != SPECIAL_RECEIVABLE && special != SPECIAL_PAYABLE &&
        !OneTimeMessageAsked(asksForSpecials)) {
        answer = mergeAllowedForSpecial;
        if (GetEdListConfirm()->Ask(EDLConfirm::mergeAccount) != confirmYes) {
            return refuse(Result::fail);
        }
    }
    const bool isOnline = OVBReadAccount(*this, nullptr);
    // Comes before the test of the source alone, so that two online accounts get the more exact
    // reason. A source with online data but without enabled services passes both if the target has
    // no such data.
    if (isOnline && OVBReadAccount(target, nullptr)) return refuse(AccntResult::bothOnlineMerged);
    if (isOnline && GetOnlineEnabled(false)) return refuse(AccntResult::onlineAccountMerged);
    if (OVBAnyUnsentTransForAccnt(*this) || OVBAnyEmailForAccnt(*this, messageToRead)) {
        return refuse(AccntResult::unsentTransactionsMerged);
    }
    if (preferences.GetAutoDiscInPayBills() &&
        preferences.GetDefaultPurchDiscountAccnt() == ElementRef(*this)) {
        return refuse(AccntResult::discountAccountMerged);
    }
    if (preferences.GetPrePaymentAccnt() == ElementRef(*this)) {
        return refuse(AccntResult::prepaymentAccountMerged);
    }
    return answer;
}

// Closed books don't stand against a merge of accounts, but nobody changes them unawares.
BOConfirmType CAccnt::ConfirmMerge(const CAbstractEdListElement& target,
                                   _BOEDLConfirmMergeType kind) {
    // Adds a remark to the question that the base class puts; it refuses nothing.
    if (HasClosedLines({{QueryColumn::lineAccount, GetRecNum()}})) {
        GetEdListConfirm()->AddMergeRemark(ClosedBooksRemark());
    }
    return TreeElement::ConfirmMerge(target, kind);
}

bool CAccnt::Merge(CAbstractEdListElement& target) {
    // While the merge was being confirmed, somebody may have posted to the account.
    CatchUpWithFile();
    // A second copy from the file, against which the currency of the account in memory is
    // compared.
    const CAccnt stored(GetRecNum(), featurePlain);
    if (ChangesCurrencyInUse(&stored)) {
        return Succeeded(Refuse(AccntResult::currencyOfUsed, *this));
    }
    // Nothing moves unless AnnounceMerge agrees. The false asks for a complete merge, not only for
    // the reimbursements.
    return AnnounceMerge(target) && Succeeded(_Merge(static_cast<CAccnt&>(target), false));
}

// Serves two purposes: a complete merge, or with onlyReimbursements the move of just those lines,
// after which this account lives on.
Util::Status CAccnt::_Merge(const CAccnt& into, unsigned char onlyReimbursements) {
    constexpr int movingTransactions = 12;
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) {
        return Refuse(Refusal::needsFileAlone);
    }
    if (IsNotValid()) return Refuse(Refusal::unreadable);
    // A copy of its own, because into can't be changed and the steps below write to the target.
    CAccnt target(into.GetRecNum(), featurePlain);
    const BlockedCloudUpdates blocked;
    const Working working(Strings::working, movingTransactions);
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    // Has to be settled before lines move. Afterwards an empty target would have lines, and
    // reconMerged would turn into reconCleared.
    const AccountMergeReconInfoAction action = GetAccountMergeReconInfoAction(target);
    const bool toSalesTax = target.IsSalesTaxAccount();
    const auto moveLine = [&](TargType& line) {
        const bool moves =
            onlyReimbursements ? IsReimbursement(line) : !line.GetMaster().GetMemorized();
        if (!moves) return false;
        line.SetAccnt(target);
        if (toSalesTax) NameVendor(line);
        return true;
    };
    // Done while the lines still belong to this account, so that they don't reach the target as
    // cleared.
    if (status.Succeeded() && action == reconCleared && !onlyReimbursements) {
        status = ForgetCleared(*this);
    }
    if (status.Succeeded()) {
        // Lines are visited one by one when some must be picked out or given a vendor; otherwise
        // they are replaced all together.
        status = onlyReimbursements || toSalesTax
                     ? ChangeTargs(*this, moveLine)
                     : ReplaceInTransactions(*this, target, Among::notMemorized);
    }

    // An account that only gives up reimbursements stays, and so does all else that refers to it.
    if (!onlyReimbursements) {
        // Each step is guarded by the status, so the first failure skips the rest and is what the
        // caller gets back.
        if (status.Succeeded() && IsNotNew()) {
            status =
                PrefsChange([&](PrefsTag& preferences) { preferences.Replace(*this, target); });
        }
        if (status.Succeeded() && action == reconMerged) status = MoveReconciliation(*this, target);
        if (status.Succeeded()) status = HandOverRole(*this, target);
        if (status.Succeeded()) status = MTransUpdateItemInTargs(*this, target);
        if (status.Succeeded()) status = MoveStock(*this, target);
        if (status.Succeeded()) status = ReplaceInLists(*this, target);
        if (status.Succeeded()) UpdateDocManForMerge(target);
    }
    // The only commit, so a failure at any step ends the method without one.
    return status.Succeeded() ? transaction.Commit() : status;
}

ResultCode CAccnt::MergeAndSave(const CAccnt& target) {
    if (!IsServerMode(true)) return Result::ok;
    const CBFunctor0 nobody;
    ResultCode result = Result::ok;
    // The account takes the target's place in the tree before its name, since Validate is to find
    // the two in the same spot. For a target at the top, an account that is a subaccount is moved
    // up first.
    if (target.GetSubLevel() > 0) {
        result = SetParent(target.GetParent(), nobody);
    } else if (GetIsSubAccnt()) {
        result = SetIsSubAccnt(false, nobody);
    }
    if (!Result::Failed(result)) result = SetName(target.GetName(), nobody);
    if (Result::Failed(result)) return result;
    // Set only after place and name were accepted. With yes as the default answer to both
    // questions, Validate can go through with the merge without a form.
    m_mayMerge = true;
    GetEdListConfirm()->SetDefaultMergeAccount(confirmYes);
    GetEdListConfirm()->SetDefaultMerge(confirmYes);
    return Validate(nullptr, nullptr);
}
