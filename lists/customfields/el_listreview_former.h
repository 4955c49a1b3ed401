// How a record of the list review says that it has no former value of a field.
#pragma once

#include <cstdint>

#include "platform/basekit/baltype.h"
#include "platform/toolbench/date_bounds.h"

namespace NotRecorded {
inline constexpr std::int16_t number = -1;  // a record number or a type
inline constexpr std::int16_t flag = 0;
inline constexpr char accountNumber[] = "Blank";
inline constexpr DateType32 date = LowDate;
inline constexpr BalType amount{};
}  // namespace NotRecorded

// A former flag is 1 when it was clear and 2 when it was set.
constexpr std::int16_t RecordedFlag(bool isSet) { return isSet ? 2 : 1; }
