// Amounts are kept in the home currency and in their own. The preferences that say which is which
// can't change in a way that gives the amounts in the books another meaning. A company that turns
// on several currencies gets the predefined ones.
#include "frame/module.h"
#include "lists/currency/currency_amounts.h"
#include "lists/currency/predefined_currencies.h"
#include "platform/basekit/tstring.h"
#include "platform/choicebook/approval.h"
#include "platform/entrymill/references.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/undo.h"

namespace {

using namespace OvEnumerations;

constexpr int refusals = 2490;
enum Reason { homeHasPostings = 1, foreignHasPostings = 2, foreignIsInUse = 3, homeIsInactive = 4 };

// The first element of the list for which the test holds; null when there is none.
std::unique_ptr<CAbstractEdListElement> FindIn(EdListTypeType type, const auto& test) {
    auto element = EdListInstantiateClass(EdListTypeToList(type), 0, featurePlain);
    // Another user may have added it. A list that can't be read dooms the transaction.
    EdListRefreshList(element->GetList()).LogFailure();
    EdListViewIter elements(element->GetList(), 0, withHidden, element.get());
    for (bool more = elements.First(); more; more = elements.Next()) {
        if (test(*element)) return element;
    }
    return nullptr;
}

Util::Status Refuse(Reason refusal, const char* name = "") {
    Util::TString text;
    text.FormatPositional(Util::TString(GetOVListsInstance(), refusals, refusal), name);
    return {Result::fail, text.c_str()};
}

Util::Status CheckHomeCurrency(const ElementRef& before, const ElementRef& after) {
    if (before == after) return {};
    const auto hasPostings = [](const CAbstractEdListElement& each) {
        return ElementHasTargets(each);
    };
    if (before.GetRecNum() != 0 && FindIn(EL_ACCNT, hasPostings)) return Refuse(homeHasPostings);
    return after.GetRecNum() != 0 && ElementHasTargets(after) ? Refuse(foreignHasPostings)
                                                              : Util::Status();
}

// Once it is the home currency of several, a currency couldn't be made active again.
Util::Status CheckHomeIsActive(const PrefsTag& before, const PrefsTag& after) {
    const bool begins = before.GetHomeCurrency() != after.GetHomeCurrency() ||
                        (after.GetUseMultiCurrency() && !before.GetUseMultiCurrency());
    if (!begins) return {};
    const CCurrency home(after.GetHomeCurrency().GetRecNum(), featurePlain);
    return home.IsValid() && home.GetIsHidden() ? Refuse(homeIsInactive, home.GetName())
                                                : Util::Status();
}

Util::Status CheckOneCurrencySuffices(const ElementRef& home) {
    const auto foreign = FindIn(EL_CURRENCY, [&](const CAbstractEdListElement& currency) {
        return currency.GetRecNum() != home.GetRecNum() &&
               HasAmounts(static_cast<const CCurrency&>(currency));
    });
    return foreign ? Refuse(foreignIsInUse, foreign->GetName()) : Util::Status();
}

// Another user's form, or an undo, would still bring back a currency that was given up.
Util::Status TurnOffSeveral(const ElementRef& home) {
    if (MultiUserMode()) return ::Refuse(Refusal::needsFileAlone);
    const Util::Status status = CheckOneCurrencySuffices(home);
    if (status.Succeeded()) ElementUndo::Remember(nullptr);
    return status;
}

class CurrencyPreferences final : Approve<ApprovePrefsChange> {
    void OnApprove(Util::Status& status, const ApprovePrefsChange* change) override {
        const auto& [before, after] = *change;
        status = CheckHomeCurrency(before.GetHomeCurrency(), after.GetHomeCurrency());
        if (status.Succeeded()) status = CheckHomeIsActive(before, after);
        if (status.Failed() || before.GetUseMultiCurrency() == after.GetUseMultiCurrency()) return;
        // The currencies come first, so that nobody finds the preference on without them.
        status = after.GetUseMultiCurrency() ? AddPredefinedCurrencies()
                                             : TurnOffSeveral(after.GetHomeCurrency());
    }
} currencyPreferences;

}  // namespace
