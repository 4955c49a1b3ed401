#include "platform/toolbench/business_days.h"

#include <algorithm>

#include "platform/toolbench/dates.h"

namespace {

constexpr int daysOfWeek = 7;

constexpr struct {
    int month, day, since = 0;
} datedHolidays[] = {
    {1, 1},         // New Year's Day
    {6, 19, 2021},  // Juneteenth
    {7, 4},         // Independence Day
    {11, 11},       // Veterans Day
    {12, 25},       // Christmas Day
};

// Each is that day of the week among the seven days from `earliest` on.
constexpr struct {
    int month;
    Weekday weekday;
    int earliest, since = 0;
} movingHolidays[] = {
    {1, monday, 15, 1986},  // the third Monday
    {2, monday, 15},        // the third Monday
    {5, monday, 25},        // Memorial Day
    {9, monday, 1},         // Labor Day
    {10, monday, 8},        // the second Monday
    {11, thursday, 22},     // Thanksgiving Day
};

bool IsDatedHoliday(DateType32 date) {
    return std::ranges::any_of(datedHolidays, [&](const auto& holiday) {
        return date.month == holiday.month && date.day == holiday.day && date.year >= holiday.since;
    });
}

bool IsMovingHoliday(DateType32 date) {
    return std::ranges::any_of(movingHolidays, [&](const auto& holiday) {
        return date.month == holiday.month && DayOfWeek(date) == holiday.weekday &&
               date.day >= holiday.earliest && date.day < holiday.earliest + daysOfWeek &&
               date.year >= holiday.since;
    });
}

}  // namespace

// The first day of the calendar is a Monday.
Weekday DayOfWeek(DateType32 date) { return Weekday(sunday + Date2JDate(date) % daysOfWeek); }

bool DateIsBusinessDay(DateType32 date) {
    const Weekday weekday = DayOfWeek(date);
    if (weekday == saturday || weekday == sunday) return false;
    if (weekday == monday && IsDatedHoliday(DateAdd(date, -1))) return false;
    return !IsDatedHoliday(date) && !IsMovingHoliday(date);
}
