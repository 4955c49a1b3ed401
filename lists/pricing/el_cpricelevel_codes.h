// The result codes of price levels. Those of their prices are in price_level_table.h.
#pragma once

#include "lists/pricing/rounding.h"

namespace PriceLevelResult {
using Result::Code;
// The answer of ValidateItemType for items whose type lies beyond ITEM_NON_INVENTORY.
inline constexpr ResultCode itemHasNoLevels = Code(0x80040A70);
inline constexpr ResultCode unknownRoundingMethod = Code(0x80040B80);
inline constexpr ResultCode offsetIsPercentage = Code(0x80040B81);
inline constexpr ResultCode roundToIsPercentage = Code(0x80040B82);
inline constexpr ResultCode roundToMissing = Code(0x80040B83);
inline constexpr ResultCode roundToNegative = Code(0x80040B84);
// Given when a per-item level would change its currency while entries of the name list still refer
// to it.
inline constexpr ResultCode currencyInUse = Code(0x80040B86);
inline constexpr ResultCode typeChanged = Code(0x80043001);
inline constexpr ResultCode offsetTooLarge = Code(0x80043003);
// Given by CheckValue, thus for the percentage of the level itself.
inline constexpr ResultCode lowersTooMuch = Code(0x8004304A);
}  // namespace PriceLevelResult

// Lends the shared rounding checks the codes of price levels, so that a refused method, offset or
// amount is reported as a price level's.
inline constexpr RoundingRules priceLevelRounding{
    .unknownMethod = PriceLevelResult::unknownRoundingMethod,
    .offsetIsPercentage = PriceLevelResult::offsetIsPercentage,
    .roundToIsPercentage = PriceLevelResult::roundToIsPercentage,
    .roundToMissing = PriceLevelResult::roundToMissing,
    .roundToNegative = PriceLevelResult::roundToNegative,
};
