// Calendar arithmetic and typed dates.
#include "platform/toolbench/dates.h"

#include <gtest/gtest.h>

namespace {

// Checks calendar arithmetic, due days and the reading of typed dates against fixed tables. Dates
// are written month first here and stored day first, and nothing is validated on the way, so that
// tests can also hand in days that don't exist, such as April 31. Day numbers link the arithmetic
// to the calendar, and one test walks through all days of a 400-year cycle.
constexpr DateType32 On(int month, int day, int year) {
    return {static_cast<std::uint8_t>(day), static_cast<std::uint8_t>(month),
            static_cast<std::uint16_t>(year)};
}

TEST(Dates, AddDaysOverMonthEndsAndLeapYears) {
    // From January 31, 30 days reach March 2, but March 1 in a leap year. Sums stop at both ends
    // of the calendar instead of wrapping. Adding 0 still turns April 31 into May 1, and no date
    // stays no date.
    const struct {
        DateType32 date;
        long days;
        DateType32 sum;
    } cases[] = {
        {On(1, 31, 2023), 30, On(3, 2, 2023)}, {On(1, 31, 2024), 30, On(3, 1, 2024)},
        {On(2, 28, 2000), 1, On(2, 29, 2000)}, {On(2, 28, 1900), 1, On(3, 1, 1900)},
        {On(3, 1, 2024), -1, On(2, 29, 2024)}, {On(12, 31, 2024), 999, On(9, 26, 2027)},
        {On(1, 1, 1), -5, On(1, 1, 1)},        {On(12, 31, 9999), 1, On(12, 31, 9999)},
        {On(4, 31, 2024), 0, On(5, 1, 2024)},  {NullDate, 10, NullDate},
    };
    for (const auto& [date, days, sum] : cases)
        EXPECT_EQ(DateAdd(date, days), sum) << DateToString(date);

    // Four hundred years are a whole cycle of the calendar.
    const long first = Date2JDate(On(1, 1, 1800));
    // 400 x 365 + 97 leap days.
    EXPECT_EQ(Date2JDate(On(1, 1, 2200)) - first, 146'097);
    DateType32 before = NullDate;
    for (long day = first; day < first + 146'097; ++day) {
        // Each day has to be legal, later than the one before and convertible back. NullDate sorts
        // before the first.
        const DateType32 date = JDate2Date(day);
        ASSERT_TRUE(LegalDate(date) && before < date && Date2JDate(date) == day)
            << DateToString(date);
        before = date;
    }
    EXPECT_EQ(JDate2Date(Date2JDate(NullDate)), NullDate);
}

TEST(Dates, KeepTheDueDayFromMonthToMonth) {
    DateType32 date = On(1, 31, 2023);
    // Each result is the next start. The wanted day 31 goes along, or February 28 would lead to
    // March 28.
    for (const DateType32 next : {On(2, 28, 2023), On(3, 31, 2023), On(4, 30, 2023)})
        EXPECT_EQ(date = SameDueDayNextMonth(date, 31), next);
    for (const DateType32 previous :
         {On(3, 31, 2023), On(2, 28, 2023), On(1, 31, 2023), On(12, 31, 2022)})
        EXPECT_EQ(date = SameDueDayPrevMonth(date, 31), previous);
    EXPECT_EQ(SameDueDayNextMonth(On(12, 10, 2024), 10), On(1, 10, 2025));
    // The month of February 31 is still February.
    EXPECT_EQ(LastDateOfMonth(DateToMonth(On(2, 31, 2024))), On(2, 29, 2024));
    EXPECT_EQ(DaysInMonth(2, 2100), 28);
    EXPECT_EQ(DaysInMonth(13, 2024), 0);
}

TEST(Dates, ReadWhatPeopleType) {
    const int thisYear = GetSystemDate().year;
    const struct {
        const char* typed;
        DateType32 date;
    } good[] = {
        {"3/15/2027", On(3, 15, 2027)}, {" 03-05-27 ", On(3, 5, 2027)},
        {"29.2.2024", On(2, 29, 2024)}, {"12/31/99", On(12, 31, 1999)},
        {"7/4", On(7, 4, thisYear)},    {"  ", NullDate},
    };
    for (const auto& [typed, date] : good) {
        DateType32 read = On(1, 1, 2000);
        EXPECT_TRUE(StringToDate(typed, read)) << typed;
        EXPECT_EQ(read, date) << typed;
        DateType32 again = On(1, 1, 2000);
        EXPECT_TRUE(StringToDate(DateToString(date).c_str(), again));
        EXPECT_EQ(again, date) << typed;
    }
    for (const char* typed :
         {"2/29/2023", "13/1/2024", "15/3/2027", "0/1/2024", "3/15/202", "3", "3/15/2027/1",
          "3//2027", "3/15/", "3/15/20277", "today", "3/15/2027x", "99999999999999999999/1/2024"}) {
        // A known date shows that a refusal writes nothing.
        DateType32 read = On(1, 1, 2000);
        EXPECT_FALSE(StringToDate(typed, read)) << typed;
        EXPECT_EQ(read, On(1, 1, 2000)) << typed;
    }
}

}  // namespace
