// Amounts in a foreign currency need a home currency and a rate to that. An account or a name in a
// foreign currency takes only amounts in that one. It could get its currency because it had no
// transactions yet; but some may have been memorized before.
#include <algorithm>

#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/names/el_cname.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/transaction_checks.h"
#include "platform/rollbook/refusals.h"

using namespace OvEnumerations;

namespace {

class CurrencyCheck final : Approve<ApproveDataTransaction> {
    void OnApprove(Util::Status& status, const ApproveDataTransaction* asked) override {
        if (!UsesCurrencies()) return;
        const MasterType& header = asked->m_trans.master;
        const ElementRef currency = header.GetCurrency();
        // A gain or loss of exchange has none.
        const bool hasAmounts = std::ranges::any_of(asked->m_trans.lines, [](const TargType& line) {
            return line.GetForeignAmount().IsNonZero();
        });
        if (!hasAmounts) return;
        const ResultCode refusal = CheckForeignAmount(CCurrency(currency.GetRecNum(), featurePlain),
                                                      header.GetExchangeRate());
        if (Result::Failed(refusal)) {
            status = Refuse(refusal);
            return;
        }
        const auto check = [&](const auto& element) {
            const CCurrency& own = element.GetCurrency();
            if (status.Failed() || own.IsNotValid() || own.IsHomeCurrency() || own == currency)
                return;
            status = {Result::fail, '"' + std::string(element.GetName()) +
                                        "\" has another currency than the transaction."};
        };
        for (const TargType& line : asked->m_trans.lines) {
            if (!line.GetForeignAmount().IsNonZero()) continue;
            const CAccnt account(line.GetAccnt().GetRecNum(), featurePlain);
            check(account);
            if (DoAccntTypesMatch(account.GetType(), ACCNT_RECEIVABLE_AND_PAYABLE))
                check(CName(line.GetName().GetRecNum(), featurePlain));
        }
    }
} currencyCheck;

}  // namespace
