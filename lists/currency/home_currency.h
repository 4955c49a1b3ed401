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

// Whether a currency in an open form follows the home currency, as what is in the file does.
class HomeCurrencyFollower {
  public:
    // When a change is rolled back, only what has followed it goes back with it.
    bool Follows(bool isInHomeCurrency, const CNotifyDataPrefsChanged& change) {
        return m_follows = isInHomeCurrency && (m_follows || !change.m_isRolledBack);
    }

  private:
    bool m_follows = false;
};

// Follows with a record that is edited apart: the currency that it is stored with, and the one that
// its form shows.
class FormCurrencyFollower {
  public:
    void Follow(int& stored, CCurrency& chosen, const CNotifyDataPrefsChanged& change) {
        const int former = change.m_hOldPrefs->GetHomeCurrency().GetRecNum();
        const int home = change.m_hNewPrefs->GetHomeCurrency().GetRecNum();
        if (former == home) return;
        if (m_stored.Follows(stored == former, change)) stored = home;
        if (m_chosen.Follows(chosen.GetRecNum() == former, change)) chosen.SetRecNum(home);
    }

  private:
    HomeCurrencyFollower m_stored, m_chosen;
};

// What somebody is adding or changing in a form follows unless it was given another currency. A
// form in which nothing was changed shows the file.
template <class Element>
void FollowHomeCurrencyInForm(Element& edited, const CNotifyDataPrefsChanged& change,
                              HomeCurrencyFollower& follower) {
    const bool isInHomeCurrency =
        edited.GetCurrency().IsValid()
            ? edited.GetCurrency() == change.m_hOldPrefs->GetHomeCurrency()
            : change.m_hNewPrefs->GetUseMultiCurrency();
    if (!follower.Follows(isInHomeCurrency, change) || !edited.CheckForWriteLock()) return;
    edited.ResetCurrency();
    // The person may choose the former one now.
    edited.CatchUpWithFile();
    // For a new element it is no edit.
    auto* unedited =
        edited.IsNew() ? static_cast<Element*>(edited.GetWritableOldEditData()) : nullptr;
    if (unedited) unedited->ResetCurrency();
}
