// The steps by which schedules go on, in place. A month that is too short gives its last day; the
// null date stays what it is.
#pragma once

#include <algorithm>

#include "platform/toolbench/dates.h"

inline void IncDate(DateType32& date) { date = DateAdd(date, 1); }

inline void SameDayMonthsLater(DateType32& date, int months) {
    if (!date.IsSet()) return;
    const std::uint8_t day = date.day;
    date = LastDateOfMonth(DateToMonth(date) + months);
    date.day = std::min(date.day, day);
}
inline void SameDayNextMonth(DateType32& date) { SameDayMonthsLater(date, 1); }
inline void SameDayNextQuarter(DateType32& date) { SameDayMonthsLater(date, 3); }
inline void SameDayNextHalfYear(DateType32& date) { SameDayMonthsLater(date, 6); }
inline void SameDayNextYear(DateType32& date) { SameDayMonthsLater(date, 12); }
