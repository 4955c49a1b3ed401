// Accounts, customers, vendors, price levels and price rules from before a company used several
// currencies have none, and get the home currency. One that somebody is editing gets it when the
// file is next opened, if not with that save.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "lists/currency/el_ccurrency.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/session.h"

// Listens for changed preferences and for the opening of a file, and in both cases gives the home
// currency to records that lack one. Row has to be the type of the list's rows and have a
// `currency` member, because HasCurrency casts to it.
template <class Element, class Row>
class HomeCurrencyKeeper final : CNotify<CNotifyDataPrefsChanged>, CNotify<CNotifyDataOpenSystem> {
  public:
    using TakesCurrency = bool (*)(const Element&);
    using Give = void (*)(Element&);

    // takesCurrency picks the records that should have a currency at all, and `give` sets it.
    // Unless told otherwise, that is the element's default currency.
    HomeCurrencyKeeper(
        OvEnumerations::EdListTypeType list, TakesCurrency takesCurrency,
        Give give = [](Element& element) { element.SetDefaultCurrency(); })
        : m_type(list), m_takesCurrency(takesCurrency), m_give(give) {}

  private:
    static bool HasHomeCurrency(const PrefsTag& preferences) {
        return preferences.GetUseMultiCurrency() && preferences.GetHomeCurrency().IsValid();
    }
    static bool HasCurrency(EdListTag* list, int recNum) {
        return reinterpret_cast<const Row*>(list->GetRow(recNum))->currency != 0;
    }
    std::vector<int> GetThoseWithout(EdListTag* list) const {
        std::vector<int> found;
        for (int recNum = 1; recNum <= list->GetFileCount(); ++recNum) {
            // The element is built last, only for rows that exist and have no currency, as this
            // runs over the whole list.
            if (!HasCurrency(list, recNum) && EdListHasElement(list, recNum) &&
                m_takesCurrency(Element(recNum, featurePlain))) {
                found.push_back(recNum);
            }
        }
        return found;
    }
    Util::Status GiveHomeCurrency() const {
        EdListTag* list = EdListTypeToList(m_type);
        const Util::Status refreshed = EdListRefreshList(list);
        const std::vector<int> without = GetThoseWithout(list);
        // After a failed refresh nothing is given, since the rows may be out of date. The status
        // goes back to be logged.
        if (refreshed.Failed() || without.empty()) return refreshed;
        constexpr int givingCurrency = 200;
        const Working working(Strings::working, givingCurrency, std::ssize(without));
        // Other users can save in between. What is left when the program ends too early gets it
        // when the file is next opened.
        constexpr std::size_t atOnce = 1000;
        Util::Status status;
        for (std::size_t begin = 0; begin < without.size() && status.Succeeded(); begin += atOnce) {
            // With 2500 records the groups have 1000, 1000 and 500, each with a transaction of its
            // own. A failed group ends the loop, and those committed before it remain.
            const std::size_t count = std::min(atOnce, without.size() - begin);
            status = GiveHomeCurrencyTo(list, std::span(without).subspan(begin, count));
        }
        return status;
    }
    Util::Status GiveHomeCurrencyTo(EdListTag* list, std::span<const int> records) const {
        DBMgr::DMTransactionHelper transaction;
        if (transaction.GetStatus().Failed()) return transaction.GetStatus();
        for (const int recNum : records) {
            Percent(1);
            Element element(recNum, featurePlain);
            const ElementWriteLock lock(element);
            // The row is read again under the lock, because another user may have given the record
            // a currency since the search. Records that can't be locked are passed over and don't
            // make the group fail.
            if (!lock || HasCurrency(list, recNum)) continue;
            m_give(element);
            // Returns without reaching Commit, so one failed write keeps the whole group from
            // being committed.
            if (!element.WriteToDisk()) return {Result::fail, Element::LastFailure()};
        }
        return transaction.Commit();
    }

    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        if (change->m_isForeign) return;
        // Acts only when a home currency comes into use. Going from one home currency to another
        // does nothing here.
        if (HasHomeCurrency(*change->m_hNewPrefs) && !HasHomeCurrency(*change->m_hOldPrefs)) {
            GiveHomeCurrency().LogFailure();
        }
    }
    void OnNotify(const CNotifyDataOpenSystem*) override {
        // Looks again at every opening, which picks up records that were locked or left over
        // earlier.
        if (HasHomeCurrency(*PrefGetPrefHandleRef())) GiveHomeCurrency().LogFailure();
    }

    const OvEnumerations::EdListTypeType m_type;
    const TakesCurrency m_takesCurrency;
    const Give m_give;
};
