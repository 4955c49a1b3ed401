// Pay schedules in one line each.
#pragma once

#include "lists/payroll/el_cpayschedule.h"
#include "tests/payroll/payroll.h"

// Turns one line of dates and days into a saved schedule: MakeSchedule reads the texts of a Rhythm
// through Day, which reports those that are no dates.
inline DateType32 Day(const char* text) {
    DateType32 date;
    EXPECT_TRUE(StringToDate(text, date)) << text;
    return date;
}

struct Rhythm {
    OvEnumerations::OVPPayPeriod frequency;
    const char *pay, *end;
    short day1 = 0, day2 = 0, endDays = 0;
};

// The first day is in the low byte, the second in the high one: EndDays(15, 31) is 31 * 256 + 15 =
// 7951.
constexpr short EndDays(int first, int second) { return static_cast<short>(second * 256 + first); }

inline CPaySchedule MakeSchedule(const Rhythm& rhythm) {
    CPaySchedule schedule(0, featurePlain);
    // The count so far is the name, which keeps the schedules of one test apart.
    schedule.SetName(std::to_string(GetPayScheduleListRef().GetFileCount()).c_str());
    schedule.SetPayFrequency(rhythm.frequency);
    schedule.SetNextLogicalPayDate(Day(rhythm.pay));
    schedule.SetPayPeriodEndDate(Day(rhythm.end));
    schedule.SetDay1(rhythm.day1);
    schedule.SetDay2(rhythm.day2);
    schedule.SetOtherPayPeriodEndDay(rhythm.endDays);
    EXPECT_EQ(schedule.Save(), Result::ok);
    return schedule;
}
