// The arithmetic of sales taxes.
#pragma once

#include "platform/basekit/bal_math.h"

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

    // The price of one unit without and with the tax that a sales tax code has for sales, or for
    // purchases. It has five decimals unless it is whole cents; a percentage stays as it is.
    template <class Code>
    static BalType NetAmtFromGrossAmt(const BalType& gross, const Code& code, bool isSale) {
        return Scale(gross, BalType_HUNDRED_PCT, WithTax(code, isSale));
    }
    template <class Code>
    static BalType GrossAmtFromNetAmt(const BalType& net, const Code& code, bool isSale) {
        return Scale(net, WithTax(code, isSale), BalType_HUNDRED_PCT);
    }

  private:
    template <class Code>
    static BalType WithTax(const Code& code, bool isSale) {
        if (code.IsNotValid() || !code.GetIsTaxable()) return BalType_HUNDRED_PCT;
        const BalType rate =
            (isSale ? code.GetSalesTaxItem() : code.GetPurchaseTaxItem()).GetSalesPrice();
        return rate.IsPercentage() ? BalAdd(BalType_HUNDRED_PCT, rate) : BalType_HUNDRED_PCT;
    }
    static BalType Scale(const BalType& price, const BalType& factor, const BalType& divisor) {
        if (price.IsZero() || price.IsPercentage() || factor == divisor) return price;
        const BalType exact = BalScale(Bal2Qnty(price), factor, divisor);
        return Qnty2Bal(exact) == exact ? Qnty2Bal(exact) : exact;
    }
};
