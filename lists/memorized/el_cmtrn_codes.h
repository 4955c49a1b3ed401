// Why a memorized transaction is refused, and where its texts are.
#pragma once

#include "platform/basekit/result.h"

namespace MTransResult {
inline constexpr ResultCode noNextDate = Result::Code(0x80040B01);
inline constexpr ResultCode noSubseqDate = Result::Code(0x80040B02);
inline constexpr ResultCode subseqDateTooEarly = Result::Code(0x80040B03);
inline constexpr ResultCode noGroup = Result::Code(0x80040B04);
inline constexpr ResultCode subseqDateTooLate = Result::Code(0x80040B05);
inline constexpr ResultCode noneLeft = Result::Code(0x80040B06);
}  // namespace MTransResult

// String lists of the main window.
namespace MTransTexts {
inline constexpr int frequencies = 5400, groups = 5450, questions = 12100, dialogs = 4500;
}
