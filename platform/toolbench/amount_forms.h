// Amounts as canned queries answer them, and the form that suits a price.
#pragma once

#include <cstdlib>

#include "platform/basekit/baltype.h"

// From hundred-thousandths. An empty text gives an amount that was never set.
inline BalType AmountOfUnits(const char* text, std::uint8_t form) {
    if (*text) return BalType::FromUnits(std::atoll(text), form);
    const int unset = BalType::neverSet | BalType::blank | (form & BalType::quantity);
    return {static_cast<std::uint8_t>(unset), {}};
}

// Money when it is whole cents, and otherwise a quantity, which shows all its decimals.
inline void SetBalTypeTypeBasedOnZerosAfterDecimal(BalType& amount) {
    if (amount.flags & (BalType::blank | BalType::percentage | BalType::overflow)) return;
    const BalType money = Qnty2Bal(amount);
    amount = money == amount ? money : Bal2Qnty(amount);
}
