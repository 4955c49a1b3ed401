// The result codes of price rules.
#pragma once

#include "platform/basekit/result.h"

namespace PriceRuleResult {
using Result::Code;
// Has the same value as the Windows error E_INVALIDARG, so the number alone doesn't tell the two
// apart.
inline constexpr ResultCode unknownChoice = Code(0x80070057);  // of rounding
inline constexpr ResultCode featureIsOff = Code(0x80040527);
inline constexpr ResultCode descriptionTooLong = Code(0x80040977);
// CheckCalcMethod returns it, and the rounding rules are given it too, so a caller has to know
// which field was being set.
inline constexpr ResultCode unknownMethod = Code(0x80040B90);  // of calculating or of rounding
inline constexpr ResultCode offsetIsPercentage = Code(0x80040B91);
inline constexpr ResultCode roundToIsPercentage = Code(0x80040B92);
inline constexpr ResultCode roundToMissing = Code(0x80040B93);
inline constexpr ResultCode roundToNegative = Code(0x80040B94);
// Given when a start is checked against the end; endsBeforeStart is the same conflict met from the
// other side. Keeping them apart lets the message point at the right date field.
inline constexpr ResultCode startsAfterEnd = Code(0x80040B95);
inline constexpr ResultCode endsBeforeStart = Code(0x80040B96);
inline constexpr ResultCode startMissing = Code(0x80040B97);
inline constexpr ResultCode valueMissing = Code(0x80040B98);
inline constexpr ResultCode choiceMissing = Code(0x80040B99);
inline constexpr ResultCode itemMissing = Code(0x80040B9A);
inline constexpr ResultCode vendorMissing = Code(0x80040B9B);
inline constexpr ResultCode customerMissing = Code(0x80040B9C);
inline constexpr ResultCode customerTypeMissing = Code(0x80040B9D);
inline constexpr ResultCode jobTypeMissing = Code(0x80040B9E);
inline constexpr ResultCode classMissing = Code(0x80040B9F);
inline constexpr ResultCode salesRepMissing = Code(0x80040BA0);
inline constexpr ResultCode offsetTooLarge = Code(0x80040BA1);
inline constexpr ResultCode customerHasOtherCurrency = Code(0x80040BA2);
inline constexpr ResultCode categoryMissing = Code(0x80040BA3);
inline constexpr ResultCode categoryIsDefault = Code(0x80040BA4);
inline constexpr ResultCode categoryNotUsable = Code(0x80040BA5);
// The answer of CheckValue for an adjustment that LowersTooMuch rejects; its message points at the
// value field.
inline constexpr ResultCode lowersTooMuch = Code(0x80040BEC);
}  // namespace PriceRuleResult
