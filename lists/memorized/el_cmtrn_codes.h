// Why a memorized transaction is refused.
#pragma once

#include "platform/basekit/result.h"

namespace MTransResult {
inline constexpr ResultCode noNextDate = Result::Code(0x80040B01);
inline constexpr ResultCode noSubseqDate = Result::Code(0x80040B02);
inline constexpr ResultCode subseqDateTooEarly = Result::Code(0x80040B03);
inline constexpr ResultCode noGroup = Result::Code(0x80040B04);
}  // namespace MTransResult
