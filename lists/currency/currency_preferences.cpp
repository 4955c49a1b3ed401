// Amounts are kept in the home currency and in their own. The preferences that say which is which
// can't change in a way that gives the amounts in the books another meaning. A company that turns
// on several currencies gets the predefined ones.
#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "frame/module.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/currency_amounts.h"
#include "lists/currency/home_currency.h"
#include "lists/currency/predefined_currencies.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/basekit/tstring.h"
#include "platform/choicebook/approval.h"
#include "platform/entrymill/references.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"

namespace {

using namespace OvEnumerations;

constexpr int refusals = 2490;
enum Reason {
    homeHasPostings = 1,
    foreignHasPostings = 2,
    foreignIsInUse = 3,
    homeIsInactive = 4,
    formIsOpen = 5
};

// The first element of the list for which the test holds; null when there is none.
std::unique_ptr<CAbstractEdListElement> FindIn(EdListTypeType type, const auto& test) {
    auto element = EdListInstantiateClass(EdListTypeToList(type), 0, featurePlain);
    EdListViewIter elements(element->GetList(), 0, withHidden, element.get());
    for (bool more = elements.First(); more; more = elements.Next()) {
        if (test(*element)) return element;
    }
    return nullptr;
}

Util::Status RefuseChange(Reason refusal, const char* name = "") {
    Util::TString text;
    text.FormatPositional(Util::TString(GetOVListsInstance(), refusals, refusal), name);
    return {Result::fail, text.c_str()};
}

Util::Status CheckHomeCurrency(const ElementRef& before, const ElementRef& after) {
    if (before == after) return {};
    const auto hasPostings = [](const CAbstractEdListElement& each) {
        return ElementHasTargets(each);
    };
    if (before.GetRecNum() != 0 && FindIn(EL_ACCNT, hasPostings))
        return RefuseChange(homeHasPostings);
    return after.GetRecNum() != 0 && ElementHasTargets(after) ? RefuseChange(foreignHasPostings)
                                                              : Util::Status();
}

// What was kept in the home currency still is: accounts and names together with their prices and
// memorized transactions, which would fit them no more. Rates stay with what they are rates of.
Util::Status FollowHomeCurrency(const ElementRef& before, const ElementRef& after) {
    if (before == after || before.GetRecNum() == 0) return {};
    CCurrency former(before.GetRecNum(), featurePlain), home(after.GetRecNum(), featurePlain);
    const Util::Status status = ReplaceInTransactions(former, home);
    if (status.Failed()) return status;
    return ReplaceInLists(former, home, [](const CAbstractEdListElement& element) {
        return element.GetEdListType() != EL_EXCHANGE_RATE_HISTORY;
    });
}

// Once it is the home currency of several, a currency couldn't be made active again.
Util::Status CheckHomeIsActive(const PrefsTag& before, const PrefsTag& after) {
    const bool begins = before.GetHomeCurrency() != after.GetHomeCurrency() ||
                        (after.GetUseMultiCurrency() && !before.GetUseMultiCurrency());
    if (!begins) return {};
    const CCurrency home(after.GetHomeCurrency().GetRecNum(), featurePlain);
    return home.IsValid() && home.GetIsHidden() ? RefuseChange(homeIsInactive, home.GetName())
                                                : Util::Status();
}

Util::Status CheckOneCurrencySuffices(const ElementRef& home) {
    const auto foreign = FindIn(EL_CURRENCY, [&](const CAbstractEdListElement& currency) {
        return currency.GetRecNum() != home.GetRecNum() &&
               HasAmounts(static_cast<const CCurrency&>(currency));
    });
    return foreign ? RefuseChange(foreignIsInUse, foreign->GetName()) : Util::Status();
}

// Whether an element can't begin in a currency of its own, since it shares that with those above
// and below it: transactions name one of them, or they are customers and jobs in several
// currencies, or a tax agency.
class BoundFamilies {
  public:
    bool Have(const CAbstractEdListElement& element) {
        const CAbstractEdListElement* top = &element;
        while (const CAbstractEdListElement* above = top->UseAbstractParent()) top = above;
        EdListTag& list = *element.GetList();
        const auto [known, isNew] = m_known.try_emplace({list.m_type, top->GetRecNum()});
        if (!isNew) return known->second;
        std::vector<int> family = list.GetCache()->GetDescendants(top->GetRecNum());
        family.push_back(top->GetRecNum());
        const auto* topName = dynamic_cast<const CName*>(top);
        return known->second = std::ranges::any_of(family, [&](int recNum) {
                   if (GetTransactionCount(list.m_type, recNum) > 0) return true;
                   const CName name(topName ? recNum : 0, featurePlain);
                   return topName &&
                          (name.GetCurrency() != topName->GetCurrency() || name.IsUsedInTaxItem());
               });
    }

  private:
    std::map<std::pair<EdListTypeType, int>, bool> m_known;  // by the one at the top
};

// Customers pay the prices of their level in their own currency. Who has begun in another one than
// the level loses it, since with it the customer couldn't be saved any more.
Util::Status DropPricesInOtherCurrencies() {
    const CPriceLevel none(featurePlain);
    Util::Status status;
    FindIn(EL_PRICE_LEVEL, [&](const CAbstractEdListElement& element) {
        const auto& level = static_cast<const CPriceLevel&>(element);
        if (level.GetType() != CPriceLevel::perItem) return false;
        status = ReplaceInLists(level, none, [&](const CAbstractEdListElement& naming) {
            const auto* customer = dynamic_cast<const CName*>(&naming);
            return customer && OrHomeCurrency(customer->GetCurrency().GetRecNum()) !=
                                   OrHomeCurrency(level.GetCurrencyId());
        });
        return status.Failed();
    });
    return status;
}

// Code can give an account or a name any currency while the company has one. Those that are used
// have amounts in that one all the same, and are kept in it. The others begin in their own, if they
// may have one and their jobs have it too.
Util::Status TurnOnSeveral(const ElementRef& homeCurrency) {
    const CCurrency home(homeCurrency.GetRecNum(), featurePlain);
    BoundFamilies bound;
    const auto isKeptInHome = [&](const CAbstractEdListElement& element) {
        const auto* account = dynamic_cast<const CAccnt*>(&element);
        return (account && !account->IsAccountTypeMultiCurrencyCapable()) || bound.Have(element);
    };
    Util::Status status;
    FindIn(EL_CURRENCY, [&](const CAbstractEdListElement& currency) {
        if (currency != home) status = ReplaceInLists(currency, home, isKeptInHome);
        return status.Failed();
    });
    if (status.Succeeded()) status = DropPricesInOtherCurrencies();
    return status.Succeeded() ? AddPredefinedCurrencies() : status;
}

// An open form, of this user or another one, would still bring back a currency that was given up.
Util::Status TurnOffSeveral(const ElementRef& home) {
    if (MultiUserMode()) return ::Refuse(Refusal::needsFileAlone);
    if (std::ranges::any_of(FormWinGetOpen(), EdListIsEditForm)) return RefuseChange(formIsOpen);
    return CheckOneCurrencySuffices(home);
}

class CurrencyPreferences final : Approve<ApprovePrefsChange>, CNotify<CNotifyDataPrefsChanged> {
    void OnApprove(Util::Status& status, const ApprovePrefsChange* change) override {
        const auto& [before, after] = *change;
        status = CheckHomeCurrency(before.GetHomeCurrency(), after.GetHomeCurrency());
        if (status.Succeeded()) status = CheckHomeIsActive(before, after);
        if (status.Succeeded())
            status = FollowHomeCurrency(before.GetHomeCurrency(), after.GetHomeCurrency());
        if (status.Failed() || before.GetUseMultiCurrency() == after.GetUseMultiCurrency()) return;
        // The currencies come first, so that nobody finds the preference on without them.
        status = after.GetUseMultiCurrency() ? TurnOnSeveral(after.GetHomeCurrency())
                                             : TurnOffSeveral(after.GetHomeCurrency());
    }
    // An undo would bring back an element in the currency that it had before.
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        if (AreCurrenciesChanged(*change->m_hOldPrefs, *change->m_hNewPrefs)) {
            ElementUndo::Remember(nullptr);
        }
    }
} currencyPreferences;

}  // namespace
