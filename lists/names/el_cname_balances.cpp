// What a name owes or is owed, with the sign of the books: what a vendor is owed is negative.
#include "frame/tree_totals.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/home_currency_keeper.h"
#include "lists/names/el_cname.h"
#include "platform/basekit/bal_math.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/name_figures.h"
#include "platform/rollbook/list_cache.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

// A name owes or is owed what transactions post under it to the accounts for such debts.
bool IsForDebts(int recNum) {
    const CAccnt account(recNum, featurePlain);
    return DoAccntTypesMatch(account.GetType(), ACCNT_RECEIVABLE_AND_PAYABLE) ||
           account.IsSalesTaxAccount();
}

class BalanceKeeper final : Approve<ApproveDataBalances>, Approve<ApproveDataEstimates> {
    void OnApprove(Util::Status& status, const ApproveDataBalances* changes) override {
        for (const ApproveDataBalances::Change& change : changes->m_names) {
            if (status.Failed() || !IsForDebts(change.m_account)) continue;
            status = AddToBalance<CName>(change.m_name, change);
        }
    }
    void OnApprove(Util::Status& status, const ApproveDataEstimates* change) override {
        CName name(change->m_name, featurePlain);
        if (name.IsNotValid() || name.GetDeleted()) return;
        name.InternalSetEstimateTotal(change->m_total.IsBlank() ? noAmount : change->m_total);
        if (!name.WriteToDisk(writeInternalFields)) status = {Result::fail, CName::LastFailure()};
    }
} balanceKeeper;

HomeCurrencyKeeper<CName, NameListTag> currencyKeeper(EL_NAME, [](const CName& name) {
    return name.IsMultiCurrencySupported() != 0;
});

}  // namespace

bool CName::HasForeignCurrency() const {
    return GetCurrency().IsValid() && !GetCurrency().IsHomeCurrency();
}

void CName::InternalSetDeltaEndingBal(const BalType& home, const BalType& own) {
    if (home.IsZero() && own.IsZero()) return;
    Write(placeOfEndingBal, BalAdd(GetEndingBal(), HasForeignCurrency() ? own : home));
    Write(placeOfEndingBalHome, BalAdd(GetEndingBalHome(), home));
}

ResultCode CName::InternalSetEndingBal(BalType home, BalType own) {
    const bool isForeign = HasForeignCurrency();
    Write(placeOfEndingBal, isForeign ? own : home);
    if (!IsMultiCurrencySupported()) return Result::ok;
    Write(placeOfEndingBalHome, home);
    return isForeign && own.IsNonZero() ? NameResult::foreignBalance : Result::ok;
}

bool CName::RecoverBalance() {
    std::vector<ApproveDataBalances::Change> sums;
    if (SumLinesOfName(GetRecNum(), sums).Failed()) return false;
    Write(placeOfEndingBal, BalType());
    Write(placeOfEndingBalHome, BalType());
    for (const ApproveDataBalances::Change& sum : sums) {
        if (IsForDebts(sum.m_account)) InternalSetDeltaEndingBal(sum.m_home, sum.m_own);
    }
    return ValidateAmount(GetEndingBal());
}

BalType CName::GetTotalEndingBal() const { return TotalWithParts(*this, &CName::GetEndingBal); }
BalType CName::GetTotalEndingBalHome() const {
    return TotalWithParts(*this, &CName::GetEndingBalHome);
}
BalType CName::GetTotalEstimateTotal() const {
    return TotalWithParts(*this, &CName::GetEstimateTotal);
}

unsigned char CName::GetHasEstimate() const {
    const BalType total = GetEstimateTotal();
    return !(total.flags & (BalType::neverSet | BalType::overflow)) && total.IsNonZero();
}

void CName::InternalSetHasUnbilledReimbursable(unsigned char has) {
    if (has != GetHasUnbilledReimbursable()) Write(placeOfHasUnbilledReimbursable, has);
}

bool CName::UpdateUnbilledReimbursable(unsigned char has) {
    if (GetType() != NAME_CUSTOMER) return true;
    InternalSetHasUnbilledReimbursable(has);
    return !IsDirty() || WriteToDisk(writeInternalFields);
}

void CName::CreateSpecialAccounts() {
    if (!UsesCurrencies() || !IsMultiCurrencySupported() || !HasForeignCurrency()) return;
    CAccnt(GetType() == NAME_CUSTOMER ? SPECIAL_RECEIVABLE : SPECIAL_PAYABLE, specialCreate,
           &GetCurrency(), false, FeatureTypeForSpecialAccnt(GetFeatureType()));
}

// An invoice or a bill, and for a negative amount its opposite.
void CName::NewBal(BalType amount) {
    constexpr int openingBalance = 4, notPosted = 4161;
    if (amount.IsZero() || !IsMultiCurrencySupported()) return;
    const bool isCustomer = GetType() == NAME_CUSTOMER;
    const FeatureType feature = FeatureTypeForSpecialAccnt(GetFeatureType());
    const CAccnt debts(isCustomer ? SPECIAL_RECEIVABLE : SPECIAL_PAYABLE, specialCreate,
                       &GetCurrency(), false, feature);
    const CAccnt offset(isCustomer ? SPECIAL_OPENING_INCOME : SPECIAL_OPENING_EXPENSE,
                        specialCreate, false, feature);
    const TViewType sale = amount.IsNegative() ? TVIEW_CREDITMEMO : TVIEW_INVOICE;
    const TViewType purchase = amount.IsNegative() ? TVIEW_BILLREFUND : TVIEW_BILL;
    CTransaction transaction(isCustomer ? sale : purchase, new TXNConfirm);
    const DateType32 date = GetBalDate().IsSet() ? GetBalDate() : GetSystemDate();
    transaction.SetDate(date);
    transaction.GetMaster().SetDueDate(date);
    transaction.SetIsOpeningBalance(isCustomer);
    if (UsesCurrencies()) transaction.GetCurrencyHelper()->SetCurrency(GetCurrency());
    if (HasForeignCurrency()) transaction.GetCurrencyHelper()->SetExchangeRate(GetExchangeRate());
    const auto fill = [](CTarget& line, const CAccnt& account, const BalType& posted) {
        line.SetAccnt(account);
        line.SetAmount(posted);
        line.SetStrMemo(Text(Strings::memos, openingBalance));
    };
    if (!isCustomer) amount = BalNegate(amount);
    fill(transaction.GetHeader(), debts, amount);
    fill(transaction.GetFirstLine(), offset, BalNegate(amount));
    transaction.GetHeader().SetName(*this);

    Util::Status status(Result::fail, "There is no account or no exchange rate for it.");
    if (debts.IsValid() && offset.IsValid() && transaction.GetMaster().GetExchangeRate() > 0) {
        status = transaction.Save();
    }
    if (status.Succeeded()) return;
    Util::Ops::Log(Util::Ops::hardError, "The opening balance of \"" + std::string(GetName()) +
                                             "\" can't be posted. " + status.GetMessage());
    new DelayedWarnMsg(notPosted);
}

// An invoice without a payment that is linked to it counts for its customer as paid at once.
unsigned char CName::GetAverageDaysToPay(std::map<int, std::pair<long, BalType>>& customers,
                                         double& overall) {
    const ListCache* cache = GetNameListPtr()->GetCache();
    if (!cache || customers.empty()) return false;
    std::map<int, std::vector<int>> countsFor;
    std::set<int> names;
    for (const auto& [customer, unused] : customers) {
        std::vector<int> family = cache->GetDescendants(customer);
        family.push_back(customer);
        for (const int name : family) countsFor[name].push_back(customer);
        names.insert(family.begin(), family.end());
    }
    std::vector<PaidCharge> charges;
    if (!Succeeded(ReadPaidCharges(names, charges))) return false;

    struct Sum {
        long count = 0;
        double days = 0;
    } dated;
    std::map<int, Sum> sums;
    for (const PaidCharge& charge : charges) {
        if (CAccnt(charge.account, featurePlain).GetType() != ACCNT_RECEIVABLE) continue;
        const bool isDated = charge.lastPayment.IsSet();
        const auto days = static_cast<double>(
            isDated ? Date2JDate(charge.lastPayment) - Date2JDate(charge.date) : 0);
        dated = {dated.count + isDated, dated.days + days};
        for (const int customer : countsFor[charge.name]) {
            sums[customer] = {sums[customer].count + 1, sums[customer].days + days};
        }
    }
    if (dated.count == 0) return false;
    const auto average = [](const Sum& sum) { return sum.days / static_cast<double>(sum.count); };
    overall = average(dated);
    for (auto& [customer, figures] : customers) {
        const Sum& sum = sums[customer];
        figures = {sum.count, sum.count ? Double2Bal(average(sum)) : noAmount};
    }
    return true;
}
