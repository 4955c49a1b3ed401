// The results by which the rules of units of measure refuse a change.
#pragma once

#include "platform/basekit/result.h"

namespace UnitResult {
using Result::Code;
inline constexpr ResultCode abbreviationTooLong = Code(0x80043360);
// Somebody else is working on the list while a set is to be made.
inline constexpr ResultCode listIsBusy = Code(0x80043362);
inline constexpr ResultCode ratioOutOfRange = Code(0x80043364);
inline constexpr ResultCode notInSet = Code(0x80043365);
// With one unit an item, only a set's base unit will do.
inline constexpr ResultCode notBaseUnit = Code(0x80043366);
inline constexpr ResultCode notASet = Code(0x80043368);
}  // namespace UnitResult
