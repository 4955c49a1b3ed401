// What an account holds, alone and with its sub-accounts, and in which currency.
#include "frame/tree_totals.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/currency/home_currency_keeper.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/balances.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/single_user.h"

using namespace OvEnumerations;

namespace {

CCurrency HomeCurrency() { return CCurrency(HomeCurrencyId(), featurePlain); }

// Nothing can be added to a balance that has overflowed, so it is made anew from the lines.
Util::Status RecoverBalance(int recNum) {
    CAccnt account(recNum, featurePlain);
    if (ValidateAmount(account.GetEndingBal()) && ValidateAmount(account.GetEndingBalHome())) {
        return {};
    }
    BalType home, own;
    if (const auto summed = SumLinesOfAccount(recNum, home, own); summed.Failed()) return summed;
    account.KeepEndingBal(home, own);
    return !account.IsDirty() || account.WriteToDisk(writeInternalFields)
               ? Util::Status()
               : Util::Status(Result::fail, CAccnt::LastFailure());
}

// Balances follow from the transactions, in the database transaction that changes those.
class BalanceKeeper final : Approve<ApproveDataBalances> {
    void OnApprove(Util::Status& status, const ApproveDataBalances* changes) override {
        for (const ApproveDataBalances::Change& change : changes->m_accounts) {
            if (status.Succeeded()) status = AddToBalance<CAccnt>(change.m_account, change);
            if (status.Succeeded()) status = RecoverBalance(change.m_account);
        }
    }
} balanceKeeper;

HomeCurrencyKeeper<CAccnt, AccntRow> currencyKeeper(EL_ACCNT, [](const CAccnt&) { return true; });

bool IsNothing(const BalType& amount) { return amount.IsBlank() || amount.IsZero(); }

}  // namespace

BalType CAccnt::GetTotalEndingBal() const { return TotalWithParts(*this, &CAccnt::GetEndingBal); }

BalType CAccnt::GetTotalEndingBalHome() const {
    return TotalWithParts(*this, &CAccnt::GetEndingBalHome);
}

ResultCode CAccnt::InternalSetEndingBal(const BalType& home, const BalType& own) {
    if (IsNotNew()) return RefuseToSetBalance(*this);
    KeepEndingBal(home, own);
    return Result::ok;
}

ResultCode CAccnt::InternalSetDeltaEndingBal(const BalType& home, const BalType& own) {
    if (IsNotNew()) return RefuseToSetBalance(*this);
    AddToEndingBal(home, own);
    return Result::ok;
}

void CAccnt::KeepEndingBal(const BalType& home, const BalType& own) {
    Write(placeOfEndingBalHome, home);
    Write(placeOfEndingBal, GetCurrency().IsHomeCurrency() ? home : own);
}

void CAccnt::AddToEndingBal(const BalType& home, const BalType& own) {
    if (IsNothing(home) && IsNothing(own)) return;
    Write(placeOfEndingBalHome, BalAdd(GetEndingBalHome(), home));
    Write(placeOfEndingBal, BalAdd(GetEndingBal(), GetCurrency().IsHomeCurrency() ? home : own));
}

ResultCode CAccnt::CheckBalance(const BalType& value) const {
    // Against one account all the others' are entered. It would be entered against itself.
    const bool mayHaveOne = IsBalSheet(GetType()) && !IsSpecial(SPECIAL_OPENING_BALANCES);
    return mayHaveOne || value == GetBalance() || IsNothing(value) || value.IsNeverSet()
               ? Result::ok
               : AccntResult::noOpeningBalance;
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

bool CAccnt::HasSameCurrency(const CAccnt& other) const {
    return GetCurrency() == other.GetCurrency() ||
           (!IsForeignCurrency() && !other.IsForeignCurrency());
}

unsigned char CAccnt::IsUSDCurrency() const {
    return !UsesCurrencies() || GetCurrency().IsUSDCurrency();
}

ResultCode CAccnt::SetCurrency(const CCurrency& currency, CBFunctor0 sender) {
    return WriteCurrency(currency, sender, [this] { m_defaultCurrency = 0; });
}

void CAccnt::SetDefaultCurrency() {
    const CCurrency home = HomeCurrency();
    if (home.IsValid()) ResetCurrency();
}

float CAccnt::GetExchangeRate() const {
    const float given = m_exchangeRate.value_or(0);
    return given > 0 ? given : FindExchangeRate(GetCurrency(), GetBalDate());
}

void CAccnt::ResetCurrency() {
    SetCurrency(HomeCurrency(), CBFunctor0());
    m_exchangeRate.reset();
    m_defaultCurrency = GetCurrency().GetRecNum();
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
