// The days on which the banks of the United States are open.
#pragma once

#include "platform/basekit/datetype32.h"

enum Weekday : short { sunday = 1, monday, tuesday, wednesday, thursday, friday, saturday };

Weekday DayOfWeek(DateType32 date);
// Monday to Friday, without the federal holidays. For one that falls on a Sunday the banks close on
// the Monday after; for one on a Saturday they stay open on the Friday before.
bool DateIsBusinessDay(DateType32 date);
