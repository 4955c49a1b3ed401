// For a drop-down of the price levels that suit a currency. A percentage suits any.
#pragma once

#include "lists/currency/home_currency.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/formsmith/list_choices.h"

class PriceLevelCurrencyFilter final : public FOEditFilter {
  public:
    static constexpr short filterClass = 33;

    explicit PriceLevelCurrencyFilter(int currency) : m_currency(currency) {}
    bool Admits(const CAbstractEdListElement& element) const override {
        const auto& level = static_cast<const CPriceLevel&>(element);
        return level.GetType() != OvEnumerations::PRICELEVEL_PER_ITEM ||
               OrHomeCurrency(level.GetCurrencyId()) == m_currency;
    }
    short GetClass() const override { return filterClass; }

  private:
    const int m_currency;
};
