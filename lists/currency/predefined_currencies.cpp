#include "lists/currency/predefined_currencies.h"

#include <algorithm>

#include "frame/refused_setters.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "platform/basekit/text.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/seedbank/starter_currencies.h"

namespace {

using namespace OvEnumerations;
using Seedbank::StarterCurrency;

ResultCode Fill(CCurrency& currency, const StarterCurrency& starter) {
    const CBFunctor0 nobody;
    return FirstRefusal(
        {currency.SetName(starter.name.c_str()), currency.SetCode(starter.code),
         currency.SetSeparator(separatorComma, nobody),
         currency.SetDecimalSeparator(decimalPeriod, nobody),
         currency.SetSeparatorGrouping(groupsOfThree, nobody),
         currency.SetDecimalPlaces(CurrencyDecimalPlacesType{starter.decimalPlaces}, nobody)});
}

bool IsSame(const std::string& a, const char* b) { return Util::EqualIgnoringCase(a.c_str(), b); }

// What the name of an exchange rate begins with; empty for a currency without any.
std::string FindCodeInRates(const CCurrency& currency) {
    std::string code;
    AnyNaming<CExchangeRateHistory>(currency, [&](const CExchangeRateHistory& rate) {
        const std::string name = rate.GetName();
        code = name.substr(0, name.find('-'));
        return !code.empty();
    });
    return code;
}

}  // namespace

Util::Status AddPredefinedCurrencies() {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    const Util::Status refreshed = EdListRefreshList(GetCurrencyListPtr());
    if (refreshed.Failed()) return refreshed;

    std::vector<StarterCurrency> missing = Seedbank::GetStarterCurrencies();
    CCurrency known(featurePlain);
    EdListViewIter currencies(known.GetList(), 0, withHidden, &known);
    for (bool more = currencies.First(); more; more = currencies.Next()) {
        std::erase_if(missing, [&](const StarterCurrency& each) {
            return IsSame(each.code, known.GetCode()) || IsSame(each.name, known.GetName());
        });
    }
    for (const StarterCurrency& each : missing) {
        CCurrency added(newRecNum, featurePlain);
        if (const ResultCode refusal = Fill(added, each); Result::Failed(refusal)) {
            return Refuse(refusal);
        }
        if (!added.WriteToDisk()) return {Result::fail, CCurrency::LastFailure()};
    }
    return transaction.Commit();
}

void CCurrency::InitRebuildRecord() {
    const std::string code = FindCodeInRates(*this);
    const std::vector<StarterCurrency> starters = Seedbank::GetStarterCurrencies();
    const auto starter = std::ranges::find(starters, code, &StarterCurrency::code);
    // Others are for people to complete.
    if (starter == starters.end() || AnyElement<CCurrency>(0, [&](const CCurrency& other) {
            return other != *this &&
                   (IsSame(code, other.GetCode()) || IsSame(starter->name, other.GetName()));
        })) {
        return;
    }
    FailSaveOnRefusal({Fill(*this, *starter), SetIsHidden(false, {})});
}
