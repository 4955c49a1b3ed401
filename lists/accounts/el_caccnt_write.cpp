// What follows when an account has been saved: its opening balance becomes a transaction, and the
// libraries that know the account hear of the change.
#include <algorithm>
#include <vector>

#include "lists/accounts/el_accnt.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entryline/reconciliation.h"
#include "platform/entryline/transaction.h"
#include "platform/entrymill/balances.h"
#include "platform/filewarden/active_file.h"
#include "platform/hostframe/closed_books.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/account_criteria.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

// A file of records and keys finds uncleared lines by a key that depends on their account's type.
// Writing a line as it is gives it its key anew.
bool UpdateUnclearedIndexIteratorLastShortEdList(TargType&) {
    Percent(1, false);
    return true;
}

void RebuildUnclearedIndex(const CAccnt& account) {
    const auto kind = static_cast<FileKind>(DBMgr::DBManager::GetActiveFileMgr()->GetKind());
    if (Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()") && kind == FileKind::records) {
        FailSaveOn(ChangeTargs(account, UpdateUnclearedIndexIteratorLastShortEdList));
    }
}

// The account that the lines go to by which an expense is charged on to a customer.
const CAccnt& GetReceiverOfReimbursements(const CAccnt& account) {
    return account.GetIsReimb() && account.GetReimbAccnt().IsValid() ? account.GetReimbAccnt()
                                                                     : account;
}

// An account that gets another type leaves its reimbursements where they are.
bool MovesReimbursements(const CAccnt& before, const CAccnt& now) {
    return before.GetType() == now.GetType() &&
           !(GetReceiverOfReimbursements(before) == GetReceiverOfReimbursements(now));
}

// Whether a save enters its opening balance.
bool HasOpeningBalance(const CAccnt& account) {
    return !account.GetBalance().IsZero() && account.IsBalSheet();
}

// With a type that has no currencies an account comes home, where its two balances are one. Another
// element writes that, so that the account itself keeps both when the save fails.
Util::Status JoinBalances(int recNum) {
    CAccnt account(recNum, featurePlain);
    const BalType home = account.GetEndingBalHome();
    account.KeepEndingBal(home, home);
    return !account.IsDirty() || account.WriteToDisk(writeInternalFields)
               ? Util::Status()
               : CAccnt::GetLastFailure(Refusal::restNotSaved);
}

// None of those in another currency has transactions, or the account couldn't have changed its own.
Util::Status BringPartsToCurrency(const CAccnt& account) {
    std::vector<int> parts = account.GetList()->GetCache()->GetDescendants(account.GetRecNum());
    // The lowest comes first: a part that gets another level brings along what lies below it, which
    // would be written twice.
    std::ranges::reverse(parts);
    CAccnt part(featurePlain);
    for (const int recNum : parts) {
        part.SetRecNum(recNum);
        if (part.HasSameCurrency(account)) continue;
        const ElementWriteLock lock(part);
        if (!lock) return ExplainRefusedLock();
        const ResultCode result = part.SetCurrency(account.GetCurrency(), CBFunctor0());
        if (Result::Failed(result)) return Refuse(result, part);
        if (!part.WriteToDisk()) return CAccnt::GetLastFailure(Refusal::restNotSaved);
    }
    return {};
}

}  // namespace

bool CAccnt::NeedInternalLocks4ElementWritten(void*) { return IsNew() || !AccntHasTargets(); }

CAccnt& CAccnt::GetOpeningBalanceAccount() {
    CAccnt* known = m_openingBalanceAccount.Get();
    // A rollback may have taken it back, and its number may be another account's.
    if (known && known->IsSpecial(SPECIAL_OPENING_BALANCES)) return *known;
    CAccnt& account = m_openingBalanceAccount.Bind(0, FeatureTypeForSpecialAccnt(GetFeatureType()));
    account.FindSpecial(SPECIAL_OPENING_BALANCES, specialCreate, false, nullptr);
    return account;
}

// The first account of a company also brings along the one for opening balances. Any other needs
// that one only for its own.
bool CAccnt::AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) {
    if (!HasOpeningBalance(*this) && GetList()->GetFileCount() > 0) {
        return AcquireInternalLock(info);
    }
    CAccnt& opening = GetOpeningBalanceAccount();
    if (!opening.AcquireInternalLock(info)) return false;
    if (AcquireInternalLock(info)) return true;
    opening.ReleaseInternalLock();
    return false;
}

void CAccnt::ReleaseInternalLocks4ElementWritten() {
    if (CAccnt* opening = m_openingBalanceAccount.Get()) opening->ReleaseInternalLock();
    ReleaseInternalLock();
}

void CAccnt::ElementWritten(bool isNew, void*) {
    const CAccnt* old = GetOldAccnt();
    if (isNew || !AccntHasTargets()) CreateOpeningBalance();
    if (isNew && old && !(old->GetReimbAccnt() == GetReimbAccnt())) {
        CNotify<CNotifyDataReimbAccntChanged>::NotifyAll(
            {this, &GetReimbAccnt(), &old->GetReimbAccnt()});
    }
    if (!isNew && old && AccntTypeIsClearable(old->GetType()) != AccntTypeIsClearable(GetType())) {
        RebuildUnclearedIndex(*this);
    }
    if (!isNew && old && old->IsSalesTaxAccount() != IsSalesTaxAccount()) {
        RecountNamesOf(GetRecNum());
    }
    FollowWithOnlineInfo();
    FollowWithEntitlement();
}

void CAccnt::FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) {
    const CAccnt* old = GetOldEditData() ? GetOldAccnt() : nullptr;
    if (isNew) {
        SetColor(AccntTypeGetColor(GetType()));
        if (const DateType32 date = GetBalDate(); date.month != 0) {
            InternalSetServiceChargeDate(date);
            InternalSetInterestDate(date);
        }
    } else if (old && old->GetOnlineEnabledQualified() && !GetOnlineEnabledQualified()) {
        const auto* state = static_cast<const AccntEditState*>(editState);
        OVBClearTokenOnDeactivate(*this);
        // An undo brings back the tab and the settings that were there before the services.
        if (!EdListIsRestored(*this)) {
            SetShowOnlineTab(false);
            if (!state || !state->keepsOnlineData) DeleteOnlineInfo();
        }
    }
    TreeElement::FinishSeparateEdit(form, isNew, editState);
    const CAccnt* before = GetOldAccnt();
    if (!isNew && before && before->IsForeignCurrency() && !IsForeignCurrency()) {
        FailSaveOn(JoinBalances(GetRecNum()));
    }
    if (!isNew && before && !HasSameCurrency(*before)) FailSaveOn(BringPartsToCurrency(*this));

    if (!isNew && GetOldAccnt()) FailSaveOn(MoveReimbursements(*GetOldAccnt()));
    if (!GetIsReimb() && GetReimbAccnt().IsValid()) {
        SetReimbAccnt(CAccnt(0, featurePlain), CBFunctor0());
    }
    if (isNew && UsesCurrencies() && GetCurrency().IsNotValid()) {
        SetDefaultCurrency();
    }
}

Util::Status CAccnt::MoveReimbursements(const CAccnt& before) {
    if (!MovesReimbursements(before, *this)) return {};
    CAccnt from(GetReceiverOfReimbursements(before).GetRecNum(), featurePlain);
    return from._Merge(GetReceiverOfReimbursements(*this), true);
}

bool CAccnt::MovesClosedReimbursements(const CAccnt& before) const {
    if (!MovesReimbursements(before, *this)) return false;
    bool found = false;
    const auto look = [&](const TargType& line) {
        found |= IsReimbursement(line) && AreBooksClosed(line.GetDate());
        return false;
    };
    return ChangeTargs(GetReceiverOfReimbursements(before), look).Failed() || found;
}

void CAccnt::ElementPostProcess(void* editState) {
    NoteCheckOrder(*this);
    const auto* state = static_cast<const AccntEditState*>(editState);
    const bool hasBank = GetType() == ACCNT_BANK || GetType() == ACCNT_CREDIT_CARD;
    if (WasSavedAsNew() && IsValid() && *GetName() && hasBank && state && state->signsUpOnline &&
        IsUSDCurrency()) {
        OLSignUpOnlineBanking(false, false, 0, GetRecNum(), true);
    }
}

namespace {

// A transaction of the kind in which a person would enter the amount.
std::unique_ptr<CTransaction> CreateTransaction(AccntTypeType type, bool isNegative) {
    std::unique_ptr<CTransaction> transaction;
    auto* confirm = new TXNConfirm;
    if (type == ACCNT_CREDIT_CARD) {
        isNegative ? CCreditCard::Create(confirm, transaction, featurePlain)
                   : CAPCreditCardRefund::Create(confirm, transaction, featurePlain);
    } else if (type == ACCNT_BANK && isNegative) {
        CCheck::Create(confirm, transaction, featurePlain);
    } else if (!isNegative && DoAccntTypesMatch(type, ACCNT_TAKES_DEPOSITS)) {
        CDeposit::Create(confirm, transaction, featurePlain);
    } else {
        CGeneralJournal::Create(confirm, transaction, featurePlain);
    }
    return transaction;
}

}  // namespace

void CAccnt::CreateOpeningBalance() {
    constexpr char memo[] = "Account Opening Balance";
    const AccntTypeType type = GetType();
    if (!HasOpeningBalance(*this)) return;
    if (GetBalDate().month == 0) SetBalDate(GetSystemDate(), CBFunctor0());
    BalType amount = GetATypeSign(type) < 0 ? BalNegate(GetBalance()) : GetBalance();
    amount.flags &= ~BalType::neverSet;

    Util::Status status(Result::fail, "The transaction can't be made.");
    if (const auto transaction = CreateTransaction(type, amount.IsNegative())) {
        transaction->SetDate(GetBalDate());
        // It may have become the home currency since the amount was entered.
        const float rate = IsForeignCurrency() ? GetExchangeRate() : 1;
        if (IsAccountTypeMultiCurrencyCapable() && UsesCurrencies()) {
            transaction->GetCurrencyHelper()->SetCurrency(GetCurrency());
            transaction->GetCurrencyHelper()->SetExchangeRate(rate);
        } else if (IsAccountTypeMultiCurrencyCapable()) {
            amount = CCurrencyHelper::GetForeignToHomeAmount(amount, rate);
        }
        CTarget& own = transaction->GetHeader();
        own.SetAccnt(*this);
        own.SetAmount(amount);
        own.SetStrMemo(memo);
        own.SetCleared(reconciled);
        own.SetReconcileDate(GetBalDate());
        CTarget& other = transaction->GetFirstLine();
        other.SetAccnt(GetOpeningBalanceAccount());
        other.SetAmount(BalNegate(amount));
        other.SetStrMemo(memo);
        const ClosedBooksAgreement asked;
        status = transaction->Save();
    }
    if (status.Failed()) {
        constexpr int notPosted = 958;
        Util::Ops::Log(Util::Ops::hardError,
                       "An opening balance can't be posted: " + std::string(status.GetMessage()));
        new DelayedWarnMsg(notPosted);
    } else if (AccntType* record = Loaded()) {
        // The next save mustn't take it for a newly entered one. The amount stays, since this save
        // may still fail and be tried again.
        record->balance.flags |= BalType::neverSet;
    }
}
