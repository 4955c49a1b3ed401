// The arithmetic of sales taxes.
#pragma once

#include "platform/basekit/baltype.h"

class SalesTaxCalc {
  public:
    static const SalesTaxCalc& GetInstance() {
        static const SalesTaxCalc instance;
        return instance;
    }

    // What a tax that is charged on top of an earlier one comes to on the net amount: 10 % on top
    // of 5 % is 10.5 %.
    BalType GetTaxOnTaxRate(const BalType& earlierRate, const BalType& rate) const {
        return BalMultiply(rate, BalAdd(BalType_HUNDRED_PCT, earlierRate));
    }
};
