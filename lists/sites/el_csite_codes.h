// The results by which the rules of inventory sites refuse a change.
#pragma once

#include "platform/basekit/result.h"

namespace SiteResult {
using Result::Code;
inline constexpr ResultCode inReviewCopy = Code(0x8004070C);
inline constexpr ResultCode parentIsBelow = Code(0x8004080C);
inline constexpr ResultCode defaultSiteRenamed = Code(0x80041430);
inline constexpr ResultCode tooDeep = Code(0x80041431);
inline constexpr ResultCode movedWhileInUse = Code(0x80041432);
inline constexpr ResultCode specialBinRenamed = Code(0x80041433);
inline constexpr ResultCode dropShipSiteNotCreated = Code(0x80043971);
}  // namespace SiteResult
