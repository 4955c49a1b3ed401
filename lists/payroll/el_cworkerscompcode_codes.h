// The results by which the rules of workers' compensation codes refuse a change.
#pragma once

#include "platform/basekit/result.h"

namespace WorkersCompResult {
inline constexpr ResultCode descriptionTooLong = Result::Code(0x80040501);
inline constexpr ResultCode dateNotValid = Result::Code(0x80040506);
inline constexpr ResultCode newInReviewCopy = Result::Code(0x8004070B);
inline constexpr ResultCode inReviewCopy = Result::Code(0x8004070C);
inline constexpr ResultCode rateMissing = Result::Code(0x80043010);
inline constexpr ResultCode dateMissing = Result::Code(0x80043011);
inline constexpr ResultCode rateNegative = Result::Code(0x80043012);
}  // namespace WorkersCompResult
