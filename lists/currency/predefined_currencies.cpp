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

// The predefined currencies of which the list has no record. Deleted ones have theirs still.
std::vector<StarterCurrency> FindMissing(bool countsDeleted) {
    std::vector<StarterCurrency> missing = Seedbank::GetStarterCurrencies();
    EdListTag& list = *GetCurrencyListPtr();
    for (int recNum = 1; recNum <= list.GetFileCount(); ++recNum) {
        const auto& row = *reinterpret_cast<const CurrencyRow*>(list.GetRow(recNum));
        if (row.header.GetDeleted() && !countsDeleted) continue;
        std::erase_if(missing, [&](const StarterCurrency& each) {
            return Util::EqualIgnoringCase(each.code, row.code) ||
                   Util::EqualIgnoringCase(each.name, row.name);
        });
    }
    return missing;
}

}  // namespace

Util::Status AddPredefinedCurrencies() {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    const Util::Status refreshed = EdListRefreshList(GetCurrencyListPtr());
    if (refreshed.Failed()) return refreshed;

    for (const StarterCurrency& each : FindMissing(false)) {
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
    // The home currency has no rates that tell its code. But if just one of the predefined ones has
    // left no record, it must be that one.
    const bool isHome = code.empty() && IsNamedAsHome();
    std::vector<StarterCurrency> missing = FindMissing(isHome);
    if (!isHome) std::erase_if(missing, [&](const auto& each) { return each.code != code; });
    // Others are for people to complete.
    if (missing.size() != 1) return;
    FailSaveOnRefusal(
        {Fill(*this, missing.front()), GetIsHidden() ? SetIsHidden(false, {}) : Result::ok});
}
