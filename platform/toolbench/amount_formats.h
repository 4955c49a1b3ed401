// How the amounts of a currency are written. The list of currencies knows that: its one object of
// this class is asked for as long as it lives.
#pragma once

#include "platform/toolbench/currency_format.h"

class AmountFormats {
  public:
    // For currency 0 the usual format, in which people read and type all amounts that say nothing
    // of their currency: that of the books, with cents.
    static CurrencyFormat Of(int currency) {
        return s_asked ? s_asked->GetFormat(currency) : CurrencyFormat();
    }
    // The same with the currency's code, when the company has several.
    static CurrencyFormat WithCode(int currency);

  protected:
    AmountFormats() { s_asked = this; }
    ~AmountFormats() { s_asked = nullptr; }

  private:
    virtual CurrencyFormat GetFormat(int currency) const = 0;

    static const AmountFormats* s_asked;
};
