// The results by which the rules of item categories refuse a change.
#pragma once

#include "platform/basekit/result.h"

namespace CategoryResult {
using Result::Code;
inline constexpr ResultCode descriptionTooLong = Code(0x80040501);
inline constexpr ResultCode parentIsBelow = Code(0x8004080C);
inline constexpr ResultCode defaultIsSub = Code(0x8004083A);
inline constexpr ResultCode tooDeep = Code(0x80041441);
inline constexpr ResultCode movedWhileInUse = Code(0x80041442);
inline constexpr ResultCode defaultChanged = Code(0x80041443);
inline constexpr ResultCode defaultIsParent = Code(0x80041444);
inline constexpr ResultCode defaultNotCreated = Code(0x80041445);
}  // namespace CategoryResult
