// What an account holds, alone and with its sub-accounts, and in which currency.
#include "lists/accounts/el_caccnt.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/balances.h"
#include "platform/toolbench/single_user.h"

using namespace OvEnumerations;

namespace {

bool UsesCurrencies() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->GetUseMultiCurrency();
}

CCurrency HomeCurrency() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return CCurrency(preferences ? preferences->GetHomeCurrency().GetRecNum() : 0, featurePlain);
}

// Balances follow from the transactions, in the database transaction that changes those.
class BalanceKeeper final : Approve<ApproveDataBalances> {
    void OnApprove(Util::Status& status, const ApproveDataBalances* changes) override {
        for (const ApproveDataBalances::Change& change : changes->m_accounts)
            if (status.Succeeded()) status = AddToBalance<CAccnt>(change.m_account, change);
    }
} balanceKeeper;

bool IsNothing(const BalType& amount) { return amount.IsBlank() || amount.IsZero(); }

BalType Total(const CAccnt& account, BalType (CAccnt::*getBalance)() const) {
    BalType total = (account.*getBalance)();
    AnyPart(account, [&](const CAccnt& part) {
        total = BalAdd(total, (part.*getBalance)());
        return false;
    });
    return total;
}

}  // namespace

BalType CAccnt::GetTotalEndingBal() const { return Total(*this, &CAccnt::GetEndingBal); }

BalType CAccnt::GetTotalEndingBalHome() const { return Total(*this, &CAccnt::GetEndingBalHome); }

void CAccnt::InternalSetEndingBal(const BalType& home, const BalType& own) {
    const bool isHome = GetCurrency().IsNotValid() || GetCurrency().IsHomeCurrency();
    Write(placeOfEndingBalHome, home);
    Write(placeOfEndingBal, isHome ? home : own);
}

void CAccnt::InternalSetDeltaEndingBal(const BalType& home, const BalType& own) {
    if (IsNothing(home) && IsNothing(own)) return;
    InternalSetEndingBal(BalAdd(GetEndingBalHome(), home), BalAdd(GetEndingBal(), own));
}

ResultCode CAccnt::CheckBalance(const BalType& value) const {
    if (value == GetBalance() || IsBalSheet(GetType()) || IsNothing(value) ||
        value.flags & BalType::neverSet) {
        return Result::ok;
    }
    return AccntResult::noOpeningBalance;
}

bool CAccnt::IsBalSheet(AccntTypeType type) {
    return DoAccntTypesMatch(type, ACCNT_TAKES_TRANSFERS);
}

unsigned char CAccnt::InvertBal() const {
    const AccntTypeType type = GetType();
    return type >= ACCNT_CREDIT_CARD && type <= ACCNT_EQUITY;
}

bool CAccnt::IsAccountTypeMultiCurrencyCapable(AccntTypeType type) {
    return DoAccntTypesMatch(type, ACCNT_PAYS_VENDORS) ||
           DoAccntTypesMatch(type, ACCNT_RECEIVABLE_AND_PAYABLE);
}

ResultCode CAccnt::CheckCurrency(const CCurrency& currency) const {
    return UsesCurrencies() && !(currency == HomeCurrency()) && !IsAccountTypeMultiCurrencyCapable()
               ? AccntResult::noForeignCurrency
               : Result::ok;
}

unsigned char CAccnt::IsForeignCurrency() const {
    return GetCurrency().IsValid() && !(GetCurrency() == HomeCurrency());
}

unsigned char CAccnt::IsUSDCurrency() const {
    return !UsesCurrencies() || GetCurrency().IsUSDCurrency();
}

void CAccnt::SetDefaultCurrency() {
    const CCurrency home = HomeCurrency();
    if (home.IsValid()) SetCurrency(home, CBFunctor0());
}

void CAccnt::ResetCurrency() {
    const CCurrency home = HomeCurrency();
    SetCurrency(home, CBFunctor0());
    if (home.IsValid()) SetExchangeRate(home.GetCurrentRate());
}

ResultCode CAccnt::CheckReimbAccnt(const CAccnt& account) const {
    if (const ResultCode result = MustBeWritten(account); Result::Failed(result)) return result;
    const CAccnt& current = GetReimbAccnt();
    const bool moves = IsNotNew() && current.IsValid() && !(current == account);
    return moves && Result::Failed(ASingleUserOnlyFeature::CheckSUOnlyFeatureAvailability(
                        ASingleUserOnlyFeature::changeReimbursement))
               ? AccntResult::reimbNeedsSingleUser
               : Result::ok;
}

ResultCode CAccnt::CheckIsReimb(unsigned char) const {
    return IsNotNew() && Result::Failed(ASingleUserOnlyFeature::CheckSUOnlyFeatureAvailability(
                             ASingleUserOnlyFeature::changeReimbursement))
               ? AccntResult::reimbNeedsSingleUser
               : Result::ok;
}
