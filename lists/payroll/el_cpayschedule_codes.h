// The results by which the rules of pay schedules refuse a change.
#pragma once

#include "platform/basekit/result.h"

namespace PayScheduleResult {
inline constexpr ResultCode inReviewCopy = Result::Code(0x8004070C);
inline constexpr ResultCode dateMissing = Result::Code(0x80043340);
// An active employee is on the schedule, which therefore stays as active as it is.
inline constexpr ResultCode hasEmployees = Result::Code(0x80043341);
}  // namespace PayScheduleResult
