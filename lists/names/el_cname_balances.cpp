// What a name owes or is owed, with the sign of the books: what a vendor is owed is negative.
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "platform/entrymill/balances.h"

using namespace OvEnumerations;

namespace {

// A name owes or is owed what transactions post under it to the accounts for such debts.
class BalanceKeeper final : Approve<ApproveDataBalances> {
    void OnApprove(Util::Status& status, const ApproveDataBalances* changes) override {
        for (const ApproveDataBalances::Change& change : changes->m_names) {
            const CAccnt account(change.m_account, featurePlain);
            const bool isDebt =
                DoAccntTypesMatch(account.GetType(), ACCNT_RECEIVABLE_AND_PAYABLE) ||
                account.IsSalesTaxAccount();
            if (isDebt && status.Succeeded()) status = AddToBalance<CName>(change.m_name, change);
        }
    }
} balanceKeeper;

}  // namespace

void CName::InternalSetDeltaEndingBal(const BalType& home, const BalType& own) {
    if (home.IsZero() && own.IsZero()) return;
    const CCurrency currency = GetCurrency();
    const bool isForeign = currency.IsValid() && !currency.IsHomeCurrency();
    Write(placeOfEndingBal, BalAdd(GetEndingBal(), isForeign ? own : home));
    Write(placeOfEndingBalHome, BalAdd(GetEndingBalHome(), home));
}

unsigned char CName::GetHasEstimate() const {
    const BalType total = GetEstimateTotal();
    return !(total.flags & (BalType::neverSet | BalType::overflow)) && total.IsNonZero();
}
