// The first and the last day of the calendar, which stand for the open ends of a period.
#pragma once

#include "platform/basekit/datetype32.h"

inline constexpr DateType32 LowDate{1, 1, 1};
inline constexpr DateType32 HighDate{31, 12, 9999};
