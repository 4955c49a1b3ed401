// The calculations with amounts that only some modules need: quotients, and the way to and from
// floating-point numbers.
#pragma once

#include "platform/basekit/baltype.h"

BalType BalAbs(const BalType& amount);
// Of the form that BalMultiply gives. A division by zero overflows.
BalType BalDivide(const BalType& a, const BalType& b);
// The amount times `factor` and divided by `divisor`, in its own form and rounded only once.
BalType BalScale(const BalType& amount, const BalType& factor, const BalType& divisor);

// The second counts as a quantity, so that the first says whether the product is money.
inline BalType BalMultiplyQnty(const BalType& a, const BalType& b) {
    return BalMultiply(a, Bal2Qnty(b));
}
// To at most five decimals, halves away from zero; the form stays.
BalType BalRound(const BalType& amount, int decimals);

// A price as money, if that loses nothing.
BalType InCentsIfExact(const BalType& price);
// What a price in the home currency is in one that has this rate, in five decimals.
BalType InForeignCurrency(const BalType& price, float rate);

// A percentage counts as its fraction.
double Bal2Double(const BalType& amount);
// `form` is 0 for money or BalType::quantity.
BalType Double2Bal(double number, std::uint8_t form = 0);
