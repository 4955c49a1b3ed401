// The largest amount that a person may enter. Sums of such amounts may be larger.
#pragma once

#include "platform/basekit/baltype.h"

// Whether the amount has at most eleven digits before the point.
inline bool ValidateMaxLimit(const BalType& amount) {
    constexpr std::int64_t tooMuch = 100'000'000'000 * BalType::unitsPerWhole;
    return ValidateAmount(amount) && amount.GetUnits() < tooMuch && amount.GetUnits() > -tooMuch;
}
