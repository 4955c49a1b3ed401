// What an account becomes that a repair of the company file brings back.
#include <set>
#include <utility>
#include <vector>

#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_ccurrency.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/balances.h"
#include "platform/entrymill/transactions.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/list_cache.h"
#include "platform/toolbench/dqe_wrapper.h"

using namespace OvEnumerations;

namespace {

// Of a transaction that is posted to the account; 0 if there is none.
int FindHeader(const CAccnt& account, TViewType view) {
    DQEWrapper lines;
    lines.SetSelect(QueryColumn::line);
    lines.SetStatement(QueryColumn::lineAccount, DQE::equal, account.GetRecNum());
    lines.SetStatement(QueryColumn::lineIsHeader, DQE::equal, true);
    lines.SetStatement(QueryColumn::lineViewType, DQE::equal, view);
    lines.SetTrans(DQE::withMemorized);
    return lines.DoQuery().Succeeded() && lines.First() ? lines.GetInteger(0) : 0;
}

// As only an account in the home currency does. A gain or loss of exchange may be posted to any.
bool TakesSeveralCurrencies(const CAccnt& account) {
    DQEWrapper lines;
    lines.SetSelect(QueryColumn::line);
    lines.SetStatement(QueryColumn::lineAccount, DQE::equal, account.GetRecNum());
    if (lines.DoQuery().Failed()) return false;
    std::set<int> currencies;
    for (bool more = lines.First(); more && currencies.size() <= 1; more = lines.Next()) {
        if (TargType line; line.Read(lines.GetInteger(0)) && !line.GetIsGainLoss()) {
            currencies.insert(line.GetMaster().GetCurrency().GetRecNum());
        }
    }
    return currencies.size() > 1;
}

struct LostAccount {
    AccntTypeType type = ACCNT_BANK;  // which people can change
    int currency = 0;
};

// What a lost account was is told by its parts, or by transactions that are made in the currency of
// the account in their header: people can't make an account receivable or payable, nor give a used
// one another currency.
LostAccount FindOutAboutLost(const CAccnt& account) {
    const std::vector<int> parts = account.GetList()->GetCache()->GetChildren(account.GetRecNum());
    if (!parts.empty()) {
        const CAccnt part(parts.front(), featurePlain);
        return {part.GetType(), part.GetCurrency().GetRecNum()};
    }
    for (const auto& [view, type] : {std::pair{TVIEW_INVOICE, ACCNT_RECEIVABLE},
                                     {TVIEW_CREDITMEMO, ACCNT_RECEIVABLE},
                                     {TVIEW_BILL, ACCNT_PAYABLE},
                                     {TVIEW_BILLREFUND, ACCNT_PAYABLE},
                                     {TVIEW_DEPOSIT, ACCNT_BANK},
                                     {TVIEW_CREDITCARD, ACCNT_CREDIT_CARD}}) {
        const int found = FindHeader(account, view);
        if (TargType header; found != 0 && header.Read(found)) {
            const bool isForeign = !TakesSeveralCurrencies(account);
            return {type, isForeign ? header.GetMaster().GetCurrency().GetRecNum() : 0};
        }
    }
    return {};
}

}  // namespace

void CAccnt::InitRebuildRecord() {
    const LostAccount lost = IsNew() ? LostAccount() : FindOutAboutLost(*this);
    if (AccntType* record = Writable()) record->type = lost.type;
    if (UsesCurrencies()) {
        const CCurrency currency(lost.currency, featurePlain);
        if (currency.IsNotValid() || Result::Failed(SetCurrency(currency, CBFunctor0()))) {
            SetDefaultCurrency();
        }
    }
    if (IsNew()) return;
    // Its lines are still in the books.
    BalType home, own;
    const Util::Status summed = SumLinesOfAccount(GetRecNum(), home, own);
    summed.LogFailure();
    if (summed.Succeeded()) KeepEndingBal(home, own);
}
