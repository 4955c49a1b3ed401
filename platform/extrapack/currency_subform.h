// The search field of the currency list's window. Beside it the window says what the selected
// currency is worth: "1 EUR = 1.080000 USD".
#pragma once

#include "platform/extrapack/search_subform.h"
#include "platform/toolbench/exchange_rate.h"

class CurrencyListSubformHandler final : public ElfListSubformHandler {
  public:
    using ElfListSubformHandler::ElfListSubformHandler;

    void SetForeignCurrencyCode(const char* code) { m_code = code; }
    float m_rate = noRate;
    void RefreshComparisonLabel();

    std::string GetNote() const override { return m_label; }

  private:
    std::string m_code;
    std::string m_label;
};
