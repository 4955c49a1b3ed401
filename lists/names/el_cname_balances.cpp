// What a name owes or is owed, with the sign of the books: what a vendor is owed is negative.
#include <set>

#include "frame/tree_totals.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/home_currency_keeper.h"
#include "lists/names/el_cname.h"
#include "lists/names/name_balances.h"
#include "platform/basekit/bal_math.h"
#include "platform/choicebook/approval.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/name_figures.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

// A name owes or is owed what transactions post under it to the accounts for such debts.
bool IsForDebts(const CAccnt& account) {
    return DoAccntTypesMatch(account.GetType(), ACCNT_RECEIVABLE_AND_PAYABLE) ||
           account.IsSalesTaxAccount();
}

Util::Status Recount(int recNum) {
    CName name(recNum, featurePlain);
    // A name that can't be read or is deleted has no balance to keep, and counts as success so
    // that the caller goes on to the next.
    if (name.IsNotValid() || name.GetDeleted()) return {};
    NameBalances sums;
    if (!SumBalances(name, sums)) return CName::GetLastFailure(Refusal::restNotSaved);
    // Adds the difference between the fresh sums and the stored balances: with 70 stored and 100
    // summed, 30 is added. If nothing differs, AddToEndingBal writes nothing and the name stays
    // clean.
    name.AddToEndingBal(BalSubtract(sums.home, name.GetEndingBalHome()),
                        BalSubtract(sums.own, name.GetEndingBal()));
    // A clean name is not written, which spares the disk when the stored balance was right
    // already.
    return !name.IsDirty() || name.WriteToDisk(writeInternalFields)
               ? Util::Status()
               : CName::GetLastFailure(Refusal::restNotSaved);
}

class BalanceKeeper final : Approve<ApproveDataBalances>,
                            Approve<ApproveDataEstimates>,
                            Approve<ApprovePrefsChange> {
    void OnApprove(Util::Status& status, const ApproveDataBalances* changes) override {
        // A set, so that a name listed several times, or added again below, is recounted once.
        std::set<int> recounted(changes->m_recountedNames.begin(), changes->m_recountedNames.end());
        for (const ApproveDataBalances::Change& change : changes->m_names) {
            if (status.Failed()) return;
            const CAccnt account(change.m_account, featurePlain);
            if (IsForDebts(account)) {
                // The change is added to the stored balance without reading the name's other
                // lines. That works as long as the account can still be read to tell whether it is
                // for debts.
                status = AddToBalance<CName>(change.m_name, change);
            } else if (account.IsGone()) {
                // The lines of a merged account have left it, which may have been one for debts.
                recounted.insert(change.m_name);
            }
        }
        // Runs after the changes, so that a name found in both ends with what its lines sum to,
        // not with a change added on top. After a failure the remaining names are passed over.
        for (const int name : recounted) {
            if (status.Succeeded()) status = Recount(name);
        }
    }
    void OnApprove(Util::Status& status, const ApproveDataEstimates* change) override {
        CName name(change->m_name, featurePlain);
        if (name.IsNotValid() || name.GetDeleted()) return;
        // A blank total is stored as noAmount, so GetHasEstimate has one form of "none" to deal
        // with.
        name.InternalSetEstimateTotal(change->m_total.IsBlank() ? noAmount : change->m_total);
        if (!name.WriteToDisk(writeInternalFields)) status = {Result::fail, CName::LastFailure()};
    }
    // What is owed to agencies counts only under the extended tax model.
    void OnApprove(Util::Status&, const ApprovePrefsChange* change) override {
        if (change->before.GetExtendedTaxModel() == change->after.GetExtendedTaxModel()) return;
        // The function returns false for each account so that the search doesn't end at the first
        // tax account but goes through them all.
        AnyElement<CAccnt>(0, [](const CAccnt& account) {
            if (account.GetIsTaxAccount()) RecountNamesOf(account.GetRecNum());
            return false;
        });
    }
} balanceKeeper;

HomeCurrencyKeeper<CName, NameListTag> currencyKeeper(EL_NAME, [](const CName& name) {
    return name.IsMultiCurrencySupported() != 0;
});

}  // namespace

bool CName::HasForeignCurrency() const {
    // A name without a valid currency is treated as one in the home currency.
    return GetCurrency().IsValid() && !GetCurrency().IsHomeCurrency();
}

void CName::AddToEndingBal(const BalType& home, const BalType& own) {
    // Leaving early keeps the record clean; Recount relies on that to skip the write.
    if (home.IsZero() && own.IsZero()) return;
    // The first balance is in the name's own currency, the second in the home currency. For a
    // foreign name, home 110 and own 100 add 100 here and 110 below; for a home name own is
    // ignored and both grow by 110.
    Write(placeOfEndingBal, BalAdd(GetEndingBal(), HasForeignCurrency() ? own : home));
    Write(placeOfEndingBalHome, BalAdd(GetEndingBalHome(), home));
}

ResultCode CName::InternalSetDeltaEndingBal(const BalType& home, const BalType& own) {
    // A balance can be given directly only to a new name. For one already in the list it follows
    // from the transactions.
    if (IsNotNew()) return RefuseToSetBalance(*this);
    AddToEndingBal(home, own);
    return Result::ok;
}

ResultCode CName::InternalSetEndingBal(BalType home, BalType own) {
    if (IsNotNew()) return RefuseToSetBalance(*this);
    const bool isForeign = HasForeignCurrency();
    Write(placeOfEndingBal, isForeign ? own : home);
    // Without support for several currencies the home balance is left alone.
    if (!IsMultiCurrencySupported()) return Result::ok;
    Write(placeOfEndingBalHome, home);
    // Both balances are written by now: foreignBalance tells the caller about a foreign amount and
    // doesn't mean that the setting was undone.
    return isForeign && own.IsNonZero() ? NameResult::foreignBalance : Result::ok;
}

bool SumBalances(const CName& name, NameBalances& sums) {
    const CCurrency& currency = name.GetCurrency();
    const bool isForeign = currency.IsValid() && !currency.IsHomeCurrency();
    std::vector<ApproveDataBalances::Change> lines;
    if (!CName::Succeeded(SumLinesOfName(name.GetRecNum(), lines))) return false;
    for (const ApproveDataBalances::Change& sum : lines) {
        // A name's lines also post to accounts that aren't for debts, such as the income side of
        // an invoice; those would distort what is owed.
        if (!IsForDebts(CAccnt(sum.m_account, featurePlain))) continue;
        BalAddPtr(&sums.home, sum.m_home);
        // For a name in the home currency both sums take the home amount and so end up equal.
        BalAddPtr(&sums.own, isForeign ? sum.m_own : sum.m_home);
    }
    // A sum that isn't a valid amount makes the whole result false, and the callers then keep the
    // stored balances.
    return ValidateAmount(sums.home) && ValidateAmount(sums.own);
}

bool CName::RecoverBalance() {
    NameBalances sums;
    if (!SumBalances(*this, sums)) return false;
    // Replaces the balances instead of adding to them, and only once both sums are known. Saving
    // the name is left to the caller.
    Write(placeOfEndingBal, sums.own);
    Write(placeOfEndingBalHome, sums.home);
    return true;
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
    // The flags are tested first, because a total that was never set or has overflowed holds no
    // amount to compare with zero.
    return !(total.flags & (BalType::neverSet | BalType::overflow)) && total.IsNonZero();
}

void CName::InternalSetHasUnbilledReimbursable(unsigned char has) {
    // An unchanged flag isn't written, so that it doesn't make the name dirty.
    if (has != GetHasUnbilledReimbursable()) Write(placeOfHasUnbilledReimbursable, has);
}

bool CName::UpdateUnbilledReimbursable(unsigned char has) {
    // Other types don't carry this flag, so there is nothing to do and that is no failure.
    if (GetType() != NAME_CUSTOMER) return true;
    InternalSetHasUnbilledReimbursable(has);
    // A name that was dirty for another reason is written here too, even if the flag didn't
    // change.
    return !IsDirty() || WriteToDisk(writeInternalFields);
}

void CName::CreateSpecialAccounts() {
    if (!UsesCurrencies() || !IsMultiCurrencySupported() || !HasForeignCurrency()) return;
    // The object is dropped at once: it is constructed with specialCreate for the sake of the
    // account, in the currency of the name.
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
    // The type follows the sign the caller gave, so it must be chosen before the amount is negated
    // for a vendor. A customer's -50 becomes a credit memo, a vendor's -50 a bill refund.
    const TViewType sale = amount.IsNegative() ? TVIEW_CREDITMEMO : TVIEW_INVOICE;
    const TViewType purchase = amount.IsNegative() ? TVIEW_BILLREFUND : TVIEW_BILL;
    CTransaction transaction(isCustomer ? sale : purchase, new TXNConfirm);
    // Without a balance date of its own the transaction gets today's, and it falls due on the same
    // day.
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

    // Begins as a failure, so that a missing account is reported in the same way as a save that
    // fails.
    Util::Status status(Result::fail, "There is no account for it.");
    if (debts.IsValid() && offset.IsValid()) status = transaction.Save();
    if (status.Succeeded()) return;
    Util::Ops::Log(Util::Ops::hardError, "The opening balance of \"" + std::string(GetName()) +
                                             "\" can't be posted. " + status.GetMessage());
    // The method returns nothing, so the log and this warning are how a failure shows.
    new DelayedWarnMsg(notPosted);
}

// An invoice without a payment that is linked to it counts for its customer as paid at once.
unsigned char CName::GetAverageDaysToPay(std::map<int, std::pair<long, BalType>>& customers,
                                         double& overall) {
    const ListCache* cache = GetNameListPtr()->GetCache();
    if (!cache || customers.empty()) return false;
    // Maps a name to the customers asked for that it belongs to. If 5 and its descendant 8 are
    // both asked for, a charge of 8 counts for both, one of 5 for 5 alone. The set of names has
    // each of them once, so no charge is read twice.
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
        // A charge without a payment adds 0 days, in line with the comment above the method.
        const auto days = static_cast<double>(
            isDated ? Date2JDate(charge.lastPayment) - Date2JDate(charge.date) : 0);
        // isDated adds 1 or 0, so the overall average leaves out charges without a payment, while
        // those of the customers include them. With one charge paid after 30 days and one without
        // a payment, the overall figure is 30 and the customer's 15.
        dated = {dated.count + isDated, dated.days + days};
        for (const int customer : countsFor[charge.name]) {
            sums[customer] = {sums[customer].count + 1, sums[customer].days + days};
        }
    }
    // Nothing was paid, so there is no average and no divisor. The customers' figures are left as
    // they came in.
    if (dated.count == 0) return false;
    const auto average = [](const Sum& sum) { return sum.days / static_cast<double>(sum.count); };
    overall = average(dated);
    for (auto& [customer, figures] : customers) {
        const Sum& sum = sums[customer];
        // A customer without charges gets a count of 0 and noAmount, which also avoids a division
        // by zero.
        figures = {sum.count, sum.count ? Double2Bal(average(sum)) : noAmount};
    }
    return true;
}
