// The result codes of billing rate levels. Those of their rates are in price_level_table.h.
#pragma once

#include "platform/basekit/result.h"

namespace BillingRateLevelResult {
using Result::Code;
inline constexpr ResultCode changeInReviewCopy = Code(0x8004070C);
inline constexpr ResultCode actionInReviewCopy = Code(0x80040712);
inline constexpr ResultCode itemIsNoService = Code(0x8004097E);
inline constexpr ResultCode fixedRateMissing = Code(0x80043002);
}  // namespace BillingRateLevelResult
