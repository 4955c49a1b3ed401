// What was kept in the home currency still is when that one changes, also in open forms.
#pragma once

#include "lists/currency/el_ccurrency.h"
#include "platform/choicebook/current_prefs.h"

// An amount or an element without a currency is in the home currency.
inline int OrHomeCurrency(int currency) { return currency ? currency : HomeCurrencyId(); }
inline bool AreSameCurrency(const CCurrency& a, const CCurrency& b) {
    return OrHomeCurrency(a.GetRecNum()) == OrHomeCurrency(b.GetRecNum());
}

// Whether a form with a currency must be laid out anew.
inline bool AreCurrenciesChanged(const PrefsTag& before, const PrefsTag& after) {
    return before.GetUseMultiCurrency() != after.GetUseMultiCurrency() ||
           before.GetHomeCurrency() != after.GetHomeCurrency();
}

// What somebody is adding or changing in a form follows the home currency, as what is in the file
// does, unless it was given another one. A form in which nothing was changed shows the file.
template <class Element>
void FollowHomeCurrencyInForm(Element& edited, const PrefsTag& before, const PrefsTag& after) {
    const bool follows = edited.GetCurrency().IsValid()
                             ? edited.GetCurrency() == before.GetHomeCurrency()
                             : after.GetUseMultiCurrency();
    if (!follows || !edited.CheckForWriteLock()) return;
    edited.ResetCurrency();
    // The person may choose the former one now.
    edited.CatchUpWithFile();
    // For a new element it is no edit.
    auto* unedited =
        edited.IsNew() ? static_cast<Element*>(edited.GetWritableOldEditData()) : nullptr;
    if (unedited) unedited->ResetCurrency();
}
