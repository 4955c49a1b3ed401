/*
 * Calculates with dates by way of two running numbers, one for months and one for days, and turns
 * them back into dates through MakeDate. Texts go through one writer and one reader, which are
 * told the order of day and month. DateToString and StringToDate take that order from the
 * company's country; the functions for kept texts fix it to month first, so those texts don't
 * depend on the preferences.
 */
#include "platform/toolbench/date_texts.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <ctime>

#include "platform/choicebook/current_prefs.h"
#include "platform/toolbench/countries.h"

namespace {

namespace chrono = std::chrono;

// The day before the first one.
constexpr chrono::sys_days dayZero = chrono::sys_days(chrono::year(1) / 1 / 1) - chrono::days(1);
constexpr long lastDay = (chrono::sys_days(chrono::year(9999) / 12 / 31) - dayZero).count();

// The reverse of DateToMonth: 2027 * 12 + 2 is March 2027. The day is cut to the length of the
// month, so 31 gives 30 in April. The month number must not be negative, or the remainder would
// give no valid month.
DateType32 MakeDate(int monthNumber, int day) {
    DateType32 date;
    date.year = monthNumber / 12;
    date.month = monthNumber % 12 + 1;
    date.day = std::clamp(day, 0, DaysInMonth(date.month, date.year));
    return date;
}

std::string Write(int first, int second, DateType32 date) {
    if (!date.IsSet()) return {};
    char text[16];
    std::snprintf(text, sizeof text, "%02d/%02d/%04u", first, second, date.year);
    return text;
}

// Collects two or three numbers with their digit counts, brings them into the order month, day,
// year, and assigns `date` only once the result is legal.
bool Read(const char* text, bool dayComesFirst, DateType32& date) {
    int numbers[3] = {}, digits[3] = {}, count = 0;
    text += std::strspn(text, " ");
    if (!*text) {
        date = NullDate;
        return true;
    }
    for (;; ++text) {
        // Reached when a separator follows the third number.
        if (count == 3) return false;
        for (; *text >= '0' && *text <= '9'; ++text) {
            // Four digits at most keep the number small, and the counts later tell a year from a
            // day or month.
            if (++digits[count] > 4) return false;
            numbers[count] = numbers[count] * 10 + (*text - '0');
        }
        if (digits[count++] == 0) return false;
        if (!*text || !std::strchr("/-.", *text)) break;
    }
    // Blanks may follow, but nothing else, and a single number is no date.
    if (text[std::strspn(text, " ")] || count < 2) return false;

    const bool yearComesFirst = count == 3 && digits[0] == 4;
    // Turns 2027, 3, 15 into 3, 15, 2027. This goes before the country's order, so a leading year
    // is followed by the month everywhere.
    if (yearComesFirst) {
        std::rotate(numbers, numbers + 1, numbers + 3);
        std::rotate(digits, digits + 1, digits + 3);
    } else if (dayComesFirst) {
        std::swap(numbers[0], numbers[1]);
    }
    const auto& [month, day, typedYear] = numbers;
    if (digits[0] > 2 || digits[1] > 2) return false;
    int year = typedYear;
    if (count == 2) {
        year = GetSystemDate().year;
    } else if (digits[2] == 2) {
        // 49 becomes 2049 and 50 becomes 1950.
        year += year < 50 ? 2000 : 1900;
    } else if (digits[2] != 4) {
        return false;
    }
    const DateType32 typed{static_cast<std::uint8_t>(day), static_cast<std::uint8_t>(month),
                           static_cast<std::uint16_t>(year)};
    if (!LegalDate(typed)) return false;
    date = typed;
    return true;
}

bool CompanyWritesDayFirst() { return !IsInNorthAmerica(Preferences().GetCountry()); }

}  // namespace

DateType32 GetSystemDate() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    // The C library counts years from 1900 and months from 0; the latter is just what a month
    // number needs.
    return MakeDate((local.tm_year + 1900) * 12 + local.tm_mon, local.tm_mday);
}

bool LegalDate(DateType32 date) {
    // A month that doesn't exist has 0 days, so a day from 1 on is already too late in it.
    return date.IsSet() && date.year <= 9999 && date.day <= DaysInMonth(date.month, date.year);
}

int DaysInMonth(int month, int year) {
    if (month < 1 || month > 12) return 0;
    // The calendar library knows leap years: February has 29 days in 2028.
    const auto last = chrono::year(year) / month / chrono::last;
    return static_cast<int>(static_cast<unsigned>(last.day()));
}

// MakeDate cuts the 31 to the month's real length.
DateType32 LastDateOfMonth(int monthNumber) { return MakeDate(std::max(monthNumber, 0), 31); }

long Date2JDate(DateType32 date) {
    if (!date.IsSet()) return 0;
    // The first of the month and on from there, so that a 31 April is the 1 May.
    const chrono::sys_days first = chrono::year(date.year) / std::clamp<int>(date.month, 1, 12) / 1;
    // One is taken off because the first of the month is counted already: 1 January of the year 1
    // gives 1 + 1 - 1 = 1.
    return (first - dayZero).count() + date.day - 1;
}

DateType32 JDate2Date(long day) {
    if (day == 0) return NullDate;
    const chrono::year_month_day date = dayZero + chrono::days(std::clamp<long>(day, 1, lastDay));
    return MakeDate(static_cast<int>(date.year()) * 12 + static_cast<unsigned>(date.month()) - 1,
                    static_cast<unsigned>(date.day()));
}

DateType32 DateAdd(DateType32 date, long days) {
    if (!date.IsSet()) return date;
    // Going back past the start stops at day 1. A sum of 0 would otherwise turn a set date into
    // the null date.
    return JDate2Date(std::max(Date2JDate(date) + days, 1L));
}

DateType32 SameDueDayNextMonth(DateType32 date, int dueDay) {
    return MakeDate(DateToMonth(date) + 1, dueDay);
}

DateType32 SameDueDayPrevMonth(DateType32 date, int dueDay) {
    // January of the year 0 is the lowest month number that MakeDate can take.
    return MakeDate(std::max(DateToMonth(date) - 1, 0), dueDay);
}

std::string DateToString(DateType32 date) {
    return CompanyWritesDayFirst() ? Write(date.day, date.month, date) : DateToKeptText(date);
}

bool StringToDate(const char* text, DateType32& date) {
    // A period anywhere in the text puts the day first, even in the US: 15.3.2027 is 15 March.
    return Read(text, CompanyWritesDayFirst() || std::strchr(text, '.'), date);
}

std::string DateToKeptText(DateType32 date) { return Write(date.month, date.day, date); }

bool KeptTextToDate(const char* text, DateType32& date) { return Read(text, false, date); }
