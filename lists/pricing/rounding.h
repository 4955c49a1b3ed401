// How price levels and price rules round a price: up, down or to the nearest multiple of an amount,
// to which an offset is then added.
#pragma once

#include <cstdint>

#include "platform/basekit/baltype.h"
#include "platform/basekit/result.h"

namespace OvEnumerations {

enum RoundingMethodType : std::uint32_t {
    ROUND_NONE = 0,
    ROUND_UP = 1,
    ROUND_NEAREST = 2,
    ROUND_DOWN = 3,
};

enum OffsetSignType : std::int32_t { OFFSET_PLUS = 0, OFFSET_MINUS = 1 };

// The roundings that forms offer, in cents. All of them round up.
enum PriceRoundChoiceType : std::int32_t {
    ROUNDCHOICE_NONE = 0,
    ROUNDCHOICE_1 = 1,
    ROUNDCHOICE_2 = 2,
    ROUNDCHOICE_5 = 3,
    ROUNDCHOICE_10 = 4,
    ROUNDCHOICE_25 = 5,
    ROUNDCHOICE_50 = 6,
    ROUNDCHOICE_100 = 7,
    ROUNDCHOICE_10_MINUS_1 = 8,
    ROUNDCHOICE_50_MINUS_1 = 9,
    ROUNDCHOICE_50_MINUS_5 = 10,
    ROUNDCHOICE_100_MINUS_1 = 11,
    ROUNDCHOICE_100_MINUS_2 = 12,
    ROUNDCHOICE_100_MINUS_5 = 13,
    ROUNDCHOICE_100_MINUS_11 = 14,
    ROUNDCHOICE_OWN_OF_RULE = 15,  // what a price rule's user has defined
    ROUNDCHOICE_USER_DEFINED = 16,
};

}  // namespace OvEnumerations

inline BalType DefaultRoundToAmount() { return BalCreate(BalType::positive, 0, 1); }

// What a level or a rule changes prices by until somebody says: no percentage, with a minus sign.
inline constexpr BalType blankReduction{BalType::blank | BalType::percentage,
                                        {std::uint64_t{1} << 63}};
// Whether a percentage takes off more than the whole price. The text, an entry of
// Strings::furtherRefusals, says that it can't.
inline constexpr short lowersTooMuchText = 3127;
inline bool LowersTooMuch(const BalType& change) {
    return change.IsPercentage() && change.GetUnits() < -BalType_HUNDRED_PCT.GetUnits();
}

// What a rounding has to keep to. Each list refuses with codes of its own.
struct RoundingRules {
    ResultCode unknownMethod;
    ResultCode offsetIsPercentage;
    ResultCode roundToIsPercentage;
    ResultCode roundToMissing;
    ResultCode roundToNegative;

    ResultCode CheckMethod(OvEnumerations::RoundingMethodType method) const {
        return method > OvEnumerations::ROUND_DOWN ? unknownMethod : Result::ok;
    }
    ResultCode CheckRoundTo(const BalType& amount) const {
        if (amount.flags & BalType::percentage) return roundToIsPercentage;
        if (amount.flags & BalType::neverSet || amount.IsZero()) return roundToMissing;
        return amount.IsNegative() ? roundToNegative : Result::ok;
    }
    ResultCode CheckOffset(const BalType& offset) const {
        return offset.flags & BalType::percentage ? offsetIsPercentage : Result::ok;
    }
};
