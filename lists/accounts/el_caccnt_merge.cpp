// What refers to an account: whether there is anything, so that it can't be deleted, and how all of
// it moves to another account when two become one.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/companyset/multi_entity.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/sales_tax_vendor.h"
#include "platform/entrymill/transactions.h"
#include "platform/extrapack/form_1099.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/list_references.h"
#include "platform/seedbank/tax_lines.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;

namespace {

constexpr TransactionUse transactionUse{
    .column = QueryColumn::lineAccount,
    .inHeader = false,
    .hideMessage = 15021,
    .hideAction = 21,
    .inactiveMessage = 15006,
    .inactiveAction = 8,
    .help = "HAP_LIST_ACCNT_IN_USE_CANT_DELETE",
    .memorizedWarning = 233,
};

// Answers true: the account is in use, and here is why.
bool InUseBecause(bool show, int message) {
    if (show) OVWarnMsgO(message);
    return true;
}
bool InUseBecause(bool show, int list, int entry, const char* name) {
    if (show) OVWarnMsgO(Text(list, entry, name).c_str());
    return true;
}

bool IsSharedWithOtherCompanies(const CAccnt& account) {
    return MultiEntityDBManager::HasAnyMatchingAccRecords(account.GetRecNum(), account.GetRecNum());
}

bool IsPayrollAccount(const CAccnt& account) {
    return PayrollIsIntegrated() && (account.IsSpecial(SPECIAL_PAYROLL_EXPENSES) ||
                                     account.IsSpecial(SPECIAL_PAYROLL_LIABILITIES) ||
                                     account.IsSpecial(SPECIAL_DIRECT_DEPOSITS));
}

// A reimbursed expense, on a sales form.
bool IsReimbursement(const TargType& line) {
    const TViewType view = line.GetMaster().GetViewType();
    return line.GetIsReimb() == charges && !line.GetItem().IsValid() &&
           (view == TVIEW_INVOICE || view == TVIEW_SALESRECEIPT || view == TVIEW_STATEMENT);
}

bool AccountTypeIsReconcilable(AccntTypeType type) { return CAccnt::IsBalSheet(type); }
bool ReconAccntHasReconState(const CAccnt& account) { return account.GetReconStmtDate().IsSet(); }

bool IsVendor(const ElementRef& name) {
    return name.IsValid() && CName(name.GetRecNum(), featurePlain).GetType() == NAME_VENDOR;
}

// Sales tax is owed to somebody.
void NameVendor(TargType& line) {
    if (IsVendor(line.GetName()) || (line.GetAmount().IsZero() && !line.GetName().IsValid()))
        return;
    const ElementRef other = line.GetSibling().GetName();
    CName vendor(0, featurePlain);
    if (IsVendor(other) && line.GetMaster().GetViewType() != TVIEW_GENERALJOURNAL) {
        line.SetName(other);
    } else if (RebuildSalesTaxVendorName(vendor, line)) {
        line.SetName(vendor);
    }
}

// Lets `change` change each element of a list, and writes those for which it answers true.
template <class Element>
Util::Status ChangeAll(EdListTag* list, auto change) {
    Element element(0, featurePlain);
    EdListViewIter walk(list, 0, withHidden, &element);
    for (bool more = walk.First(); more; more = walk.Next()) {
        if (change(element) && !element.WriteToDisk(writeUserFields | writeInternalFields)) {
            return Util::Status(Result::fail, Element::LastFailure());
        }
    }
    return {};
}

}  // namespace

unsigned char CAccnt::AccntHasTargets() const {
    if (IsNew()) return false;
    DQEWrapper query;
    query.SetSelect(QueryColumn::line);
    query.SetStatement(QueryColumn::lineAccount, DQE::equal, GetRecNum());
    query.SetExists(true);
    // An account that may have transactions is treated as one that has.
    return query.DoQuery().Failed() || query.ResultExists();
}

bool ElementOrSubsHaveTargets(const CAccnt& account) {
    return account.AccntHasTargets() ||
           AnyPart(account, [](const CAccnt& part) { return part.AccntHasTargets(); });
}

bool checkIfOldPrepaymentAccount(unsigned long recNum) {
    // Payments that were taken before there was a sale to pay.
    DQEWrapper query;
    query.SetSelect(QueryColumn::line);
    query.SetStatement(QueryColumn::lineAccount, DQE::equal, static_cast<long>(recNum));
    query.SetStatement(QueryColumn::lineViewType, DQE::equal, TVIEW_PAYMENT);
    query.SetExists(true);
    return query.DoQuery().Succeeded() && query.ResultExists();
}

bool CAccnt::InUse(unsigned char showMessages) {
    const bool show = showMessages;
    if (IsNew()) return false;
    if (InErrorRecovery(1, GetOnlineBankID()) < 0) return true;
    if (OVBAnyUnsentTransForAccnt(*this) || OVBAnyEmailForAccnt(*this, 5)) {
        return InUseBecause(show, 791);
    }
    const auto isThis = [&](const CAccnt& account) { return account == *this; };
    if (AnyNaming<CItem>(*this, [&](const CItem& item) {
            const bool hasStock = item.IsInventoryOrAssembly() || item.GetIsPassedThru();
            if (!isThis(item.GetPostAccnt()) &&
                !(hasStock && (isThis(item.GetInvAccnt()) || isThis(item.GetCogsAccnt())))) {
                return false;
            }
            return GetIsTaxAccount()
                       ? InUseBecause(show, Strings::refusals, 1950, item.GetTaxAgency().GetName())
                       : InUseBecause(show, Strings::refusals, 150, item.GetName());
        })) {
        return true;
    }
    if (AnyNaming<CAccnt>(*this,
                          [&](const CAccnt& other) { return isThis(other.GetReimbAccnt()); })) {
        return InUseBecause(show, 245);
    }
    if (IsUsedInTransactions(*this, transactionUse, show)) return true;

    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    if (IsSharedWithOtherCompanies(*this))
        return InUseBecause(show, Strings::currencyRefusals, 3007, GetName());
    if (preferences.GetPrePaymentAccnt() == ElementRef(*this)) {
        return InUseBecause(show, Strings::currencyRefusals, 3040, GetName());
    }
    if (OVPayAccntInUse(*this, &showMessages))
        return InUseBecause(showMessages, 2500, 511, GetName());
    if (IsPayrollAccount(*this)) return InUseBecause(show, 738);
    if (IsSalesTaxAccount()) {
        if (!SeedbankCachedValues::UsingExtendedTaxModel()) {
            if (preferences.GetSalesTaxEnabled()) return InUseBecause(show, 737);
        } else if (GetIsTaxAccount()) {
            return InUseBecause(show, Strings::refusals, 1950, GetTaxAgency().GetName());
        }
    }
    if (AccntUsedIn1099()) return InUseBecause(show, 610);
    return preferences.GetAutoDiscInPayBills() &&
           preferences.GetDefaultPurchDiscountAccnt() == ElementRef(*this) &&
           InUseBecause(show, 1184);
}

bool CAccnt::Delete() {
    // What names the account without using it names none afterwards.
    const CAccnt none(0, featurePlain);
    if (!Succeeded(PrefAccntDeleted(*this)) || !CAbstractEdListElement::Delete() ||
        !Succeeded(ReplaceInLists(*this, none))) {
        return false;
    }
    OVBDeleteAccount(*this);
    DeleteEntitlement(*this);
    return true;
}

bool CAccnt::CanHide() {
    constexpr int isOnline = 793, isOn1099Forms = 804;
    if (GetOnlineEnabled(true)) OVWarnMsgO(isOnline);
    if (!AccntUsedIn1099()) return true;
    return OVConfirmMsgO("", Text(Strings::refusals, isOn1099Forms).c_str());
}

void CAccnt::SetHiddenField(FormWinTag* form) {
    const CAccnt& parent = GetParent();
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
    return reconcilable != targetIs || target.AccntHasTargets() || ReconAccntHasReconState(target)
               ? reconCleared
               : reconMerged;
}

CanMergeTag CAccnt::CanMerge(CAbstractEdListElement& other, long& reason) {
    constexpr int asksForSpecials = 2068;
    auto& target = static_cast<CAccnt&>(other);
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    const auto refuse = [&](ResultCode code) {
        reason = code;
        return mergeRefused;
    };
    const auto between = [&](SpecialAccountTypeType a, SpecialAccountTypeType b) {
        return (IsSpecial(a) && target.IsSpecial(b)) || (IsSpecial(b) && target.IsSpecial(a));
    };
    if (IsSharedWithOtherCompanies(*this)) return refuse(AccntResult::sharedAccountMerged);
    if (AccntUsedIn1099()) return refuse(AccntResult::merged1099);
    if (preferences.GetTrackTime() && IsSpecial(SPECIAL_ESTIMATES)) {
        return refuse(AccntResult::timeTrackingAccountMerged);
    }
    if (IsSalesTaxAccount() && preferences.GetSalesTaxEnabled()) {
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
    if (special != SPECIAL_NONE && special != SPECIAL_RECEIVABLE && special != SPECIAL_PAYABLE &&
        !OneTimeMessageAsked(asksForSpecials)) {
        answer = mergeAllowedForSpecial;
        if (GetEdListConfirm()->Ask(EDLConfirm::mergeAccount) != confirmYes) {
            return refuse(Result::fail);
        }
    }
    const bool isOnline = OVBReadAccount(*this, nullptr);
    if (isOnline && OVBReadAccount(target, nullptr)) return refuse(AccntResult::bothOnlineMerged);
    if (isOnline && GetOnlineEnabled(false)) return refuse(AccntResult::onlineAccountMerged);
    if (OVBAnyUnsentTransForAccnt(*this) || OVBAnyEmailForAccnt(*this, 1)) {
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

bool CAccnt::Merge(CAbstractEdListElement& target) {
    return AnnounceMerge(target) && Succeeded(MoveReferences(static_cast<CAccnt&>(target), false));
}

Util::Status CAccnt::MoveReferences(CAccnt& target, bool onlyReimbursements) {
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()") || IsNotValid()) {
        return Util::Status(Result::fail, "Others have the company file open.");
    }
    const Working working(2800, 12);
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    const AccountMergeReconInfoAction action = GetAccountMergeReconInfoAction(target);
    const bool toSalesTax = target.IsSalesTaxAccount();
    const auto then = [&](auto step) {
        if (status.Succeeded()) status = step();
    };

    then([&] {
        return PrefsChange([&](PrefsTag& preferences) { preferences.Replace(*this, target); });
    });
    then([&] {
        return ChangeTargs(*this, [&](TargType& line) {
            if (onlyReimbursements && !IsReimbursement(line)) return false;
            line.SetAccnt(target);
            if (action == reconCleared) {
                line.SetCleared(notCleared);
                line.SetReconcileDate(NullDate);
            }
            if (toSalesTax) NameVendor(line);
            return true;
        });
    });
    then([&] {
        if (!onlyReimbursements) return ReplaceInLists(*this, target);
        return ChangeAll<CMTrans>(GetMTransListPtr(), [&](CMTrans& memorized) {
            return memorized.GetSourceAccnt() == *this &&
                   !Result::Failed(memorized.SetSourceAccnt(target, CBFunctor0()));
        });
    });
    return status.Succeeded() ? transaction.Commit() : status;
}

ResultCode CAccnt::MergeAndSave(const CAccnt& target) {
    if (!IsServerMode(true)) return Result::ok;
    const CBFunctor0 nobody;
    ResultCode result = Result::ok;
    if (target.GetSubLevel() > 0) {
        result = SetParent(target.GetParent(), nobody);
    } else if (GetIsSubAccnt()) {
        result = SetIsSubAccnt(false, nobody);
    }
    if (!Result::Failed(result)) result = SetName(target.GetName(), nobody);
    if (Result::Failed(result)) return result;
    m_mayMerge = true;
    GetEdListConfirm()->SetDefaultMergeAccount(confirmYes);
    GetEdListConfirm()->SetDefaultMerge(confirmYes);
    return Validate(nullptr, nullptr);
}
