// How reports write the amounts of a currency. The list of currencies knows that: its one object of
// this class is asked for as long as it lives.
#pragma once

#include "platform/toolbench/currency_format.h"

class AmountFormats {
  public:
    // Without the code. The usual format for currency 0, and while there is nobody to ask.
    static CurrencyFormat Of(int currency) {
        return s_asked ? s_asked->GetFormat(currency) : CurrencyFormat();
    }

  protected:
    AmountFormats() { s_asked = this; }
    ~AmountFormats() { s_asked = nullptr; }

  private:
    virtual CurrencyFormat GetFormat(int currency) const = 0;

    static const AmountFormats* s_asked;
};
