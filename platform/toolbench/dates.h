// Calendar arithmetic on dates, and dates as people in the country of the books write them.
//
// Every function takes every date, also one that no calendar has, like the 31st of April that
// setting a day can leave behind.
#pragma once

#include <string>

#include "platform/basekit/datetype32.h"

// Today, where the user is.
DateType32 GetSystemDate();
// Whether the calendar has such a date. The null date is not legal.
bool LegalDate(DateType32 date);

// 0 when there is no such month.
int DaysInMonth(int month, int year);
// Months are numbered on through the years.
inline int DateToMonth(DateType32 date) { return date.year * 12 + date.month - 1; }
DateType32 LastDateOfMonth(int monthNumber);

// Days are numbered on from 1 January of the year 1; 0 is the null date.
long Date2JDate(DateType32 date);
// Numbers before the first day give the first, those after 31 December 9999 give that day.
DateType32 JDate2Date(long day);
// The null date stays what it is.
DateType32 DateAdd(DateType32 date, long days);

// The due day in the month after or before; the last day of a month that is too short. So the
// 31st comes back after February.
DateType32 SameDueDayNextMonth(DateType32 date, int dueDay);
DateType32 SameDueDayPrevMonth(DateType32 date, int dueDay);

// As 03/15/2027 in the US and Canada, and as 15/03/2027 elsewhere; the null date is an empty text.
std::string DateToString(DateType32 date);
// Reads that, and in every country 15.3.2027 and 2027-03-15. A year of two digits lies between 1950
// and 2049; without a year it is the current one. A text of blanks gives the null date. False, and
// `date` as it was, when the text is no legal date.
bool StringToDate(const char* text, DateType32& date);
