// What follows when an account has been saved: its opening balance becomes a transaction, and the
// libraries that know the account hear of the change.
#include "lists/accounts/el_accnt.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/choicebook/prefs.h"
#include "platform/entryline/transaction.h"
#include "platform/toolbench/account_criteria.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

bool CAccnt::NeedInternalLocks4ElementWritten(void*) { return IsNew() || !AccntHasTargets(); }

CAccnt& CAccnt::GetOpeningBalanceAccount() {
    CAccnt* known = m_openingBalanceAccount.Get();
    if (known && known->IsValid()) return *known;
    CAccnt& account = m_openingBalanceAccount.Bind(0, GetFeatureType());
    account.FindSpecial(SPECIAL_OPENING_BALANCES, specialCreate, false, nullptr);
    return account;
}

bool CAccnt::AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) {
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
    const auto* old = static_cast<const CAccnt*>(GetOldEditData());
    if (isNew || !AccntHasTargets()) CreateOpeningBalance();
    if (isNew && old && !(old->GetReimbAccnt() == GetReimbAccnt())) {
        CNotify<CNotifyDataReimbAccntChanged>::NotifyAll(
            {this, &GetReimbAccnt(), &old->GetReimbAccnt()});
    }
    if (Loaded() && Loaded()->onlineInfoRead) {
        WriteOnlineInfo();
        OLBLockMgr::UnlockContext(OLBLockMgr::accounts);
    }
    FollowWithEntitlement();
}

void CAccnt::FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) {
    const auto* old = static_cast<const CAccnt*>(GetOldEditData());
    if (isNew) {
        SetColor(AccntTypeGetColor(GetType()));
        if (const DateType32 date = GetBalDate(); date.month != 0) {
            InternalSetServiceChargeDate(date);
            InternalSetInterestDate(date);
        }
    } else if (old && old->GetOnlineEnabledQualified() && !GetOnlineEnabledQualified()) {
        SetShowOnlineTab(false);
        OVBClearTokenOnDeactivate(*this);
        OVBDeleteAccount(*this);
    }
    TreeElement::FinishSeparateEdit(form, isNew, editState);

    const auto moveReimbursements = [](CAccnt& from, CAccnt& to) {
        if (MultiUserMode()) return;
        // Without them the account isn't saved either.
        if (const auto moved = from.MoveReferences(to, true); moved.Failed())
            DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Doom(moved);
    };
    CAccnt reimbursement(GetReimbAccnt().GetRecNum(), featurePlain);
    if (!GetIsReimb() && reimbursement.IsValid()) {
        if (isNew) {
            SetReimbAccnt(CAccnt(0, featurePlain), CBFunctor0());
        } else {
            moveReimbursements(reimbursement, *this);
        }
    } else if (GetIsReimb() && !isNew && old && !(old->GetReimbAccnt() == reimbursement)) {
        CAccnt before(old->GetReimbAccnt());
        moveReimbursements(before.IsValid() ? before : *this, reimbursement);
    }
    if (isNew && PrefGetPrefHandleRef()->GetUseMultiCurrency() && GetCurrency().IsNotValid()) {
        SetDefaultCurrency();
    }
}

void CAccnt::ElementPostProcess(void* editState) {
    const auto* state = static_cast<const AccntEditState*>(editState);
    const bool hasBank = GetType() == ACCNT_BANK || GetType() == ACCNT_CREDIT_CARD;
    if (IsValid() && *GetName() && hasBank && state && state->signsUpOnline && IsUSDCurrency()) {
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
    if (GetBalance().IsZero() || !IsBalSheet(type)) return;
    if (GetBalDate().month == 0) SetBalDate(GetSystemDate(), CBFunctor0());
    const BalType amount = GetATypeSign(type) < 0 ? BalNegate(GetBalance()) : GetBalance();

    Util::Status status(Result::fail, "The transaction can't be made.");
    if (const auto transaction = CreateTransaction(type, amount.IsNegative())) {
        transaction->SetDate(GetBalDate());
        if (IsAccountTypeMultiCurrencyCapable()) {
            transaction->GetCurrencyHelper()->SetCurrency(GetCurrency());
            transaction->GetCurrencyHelper()->SetExchangeRate(GetExchangeRate());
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
        status = transaction->Save();
    }
    if (status.Failed()) {
        constexpr int notPosted = 958;
        Util::Ops::Log(Util::Ops::hardError,
                       "An opening balance can't be posted: " + std::string(status.GetMessage()));
        new DelayedWarnMsg(notPosted);
    }
}
