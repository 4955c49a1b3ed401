// Paydays and the periods that they pay, and the days on which banks are open.
#include "platform/toolbench/business_days.h"
#include "platform/wagelink/payroll_service.h"
#include "tests/payroll/schedules.h"

using namespace OvEnumerations;

namespace {

// The year is left out, so a yearly schedule gives the same text at each step.
std::string Short(DateType32 date) {
    return std::to_string(date.month) + "/" + std::to_string(date.day);
}

// The next three: the period, and its payday.
std::string GoOn(CPaySchedule& schedule) {
    std::string got;
    for (int step = 0; step < 3; ++step) {
        schedule.IncrementPayDates();
        // Goes in as the last day of the period and comes back as its first: for a week that ends
        // on 1/7 it becomes 1/1.
        DateType32 begin = schedule.GetPayPeriodEndDate();
        schedule.GetPayPeriodBeginDate(begin);
        // Each entry ends with a space, and so do the expected texts.
        got += Short(begin) + "-" + Short(schedule.GetPayPeriodEndDate()) + ":" +
               Short(schedule.GetNextLogicalPayDate()) + " ";
    }
    return got;
}

}  // namespace

TEST_F(PayrollTest, PaydaysGoOnByTheirFrequency) {
    // A payday that a short month lacks moves to the month's last day without being forgotten: day
    // 31 gives 2/29, then 3/31, then 4/30. The end of a period does the same on its own, so payday
    // and end may fall on different days.
    const struct {
        Rhythm rhythm;
        const char* following;
    } cases[] = {
        {{PAY_DAILY, "2/28/24", "2/27/24"}, "2/28-2/28:2/29 2/29-2/29:3/1 3/1-3/1:3/2 "},
        {{PAY_WEEKLY, "1/5/24", "12/31/23"}, "1/1-1/7:1/12 1/8-1/14:1/19 1/15-1/21:1/26 "},
        {{PAY_EVERY_OTHER_WEEK, "1/5/24", "12/30/23"},
         "12/31-1/13:1/19 1/14-1/27:2/2 1/28-2/10:2/16 "},
        {{PAY_MONTHLY, "1/31/24", "1/25/24", 31}, "1/26-2/25:2/29 2/26-3/25:3/31 3/26-4/25:4/30 "},
        {{PAY_MONTHLY, "1/30/23", "1/25/23", 30}, "1/26-2/25:2/28 2/26-3/25:3/30 3/26-4/25:4/30 "},
        {{PAY_MONTHLY, "1/9/24", "1/5/24"}, "1/6-2/5:2/9 2/6-3/5:3/9 3/6-4/5:4/9 "},
        // Short months end on the day of the schedule too.
        {{PAY_MONTHLY, "1/28/23", "1/28/23", 28}, "1/29-2/28:2/28 3/1-3/28:3/28 3/29-4/28:4/28 "},
        {{PAY_MONTHLY, "4/5/23", "3/30/23", 5}, "3/31-4/30:5/5 5/1-5/30:6/5 5/31-6/30:7/5 "},
        {{PAY_QUARTERLY, "3/31/23", "3/31/23"}, "4/1-6/30:6/30 7/1-9/30:9/30 10/1-12/31:12/31 "},
        {{PAY_QUARTERLY, "12/30/23", "12/25/23"}, "12/26-3/25:3/30 3/26-6/25:6/30 6/26-9/25:9/30 "},
        {{PAY_YEARLY, "1/5/24", "12/31/23"}, "1/1-12/31:1/5 1/1-12/31:1/5 1/1-12/31:1/5 "},
        {{PAY_TWICE_A_MONTH, "1/31/24", "1/31/24", 15, 31, EndDays(15, 31)},
         "2/1-2/15:2/15 2/16-2/29:2/29 3/1-3/15:3/15 "},
        {{PAY_TWICE_A_MONTH, "1/16/24", "1/15/24", 1, 16, EndDays(31, 15)},
         "1/16-1/31:2/1 2/1-2/15:2/16 2/16-2/29:3/1 "},
        // Records without their end days, and with only the other one.
        {{PAY_TWICE_A_MONTH, "1/20/24", "1/15/24", 5, 20},
         "1/16-1/31:2/5 2/1-2/15:2/20 2/16-2/29:3/5 "},
        {{PAY_TWICE_A_MONTH, "1/10/24", "1/5/24", 10, 25, 22},
         "1/6-1/22:1/25 1/23-2/5:2/10 2/6-2/22:2/25 "},
    };
    for (const auto& [rhythm, following] : cases) {
        // The schedule is opened anew by its record number, so the steps start from what was saved
        // and not from the object that was filled in.
        CPaySchedule schedule(MakeSchedule(rhythm).GetRecNum(), featurePlain);
        EXPECT_EQ(GoOn(schedule), following);
    }
}

TEST_F(PayrollTest, WhatAScheduleKeepsOfItsDaysGivesWayToNewDates) {
    // A date of 4/30 can't tell whether the 30th or the last of the month is meant, so the days
    // from before decide where they still agree with it. Three rows change to quarterly with 4/30
    // for both dates: they go on with end and payday 7/31 and 7/31, 7/31 and 7/30, or 7/30 and
    // 7/30. Where the new date disagrees, as 2/15 does with a payday on the 9th, the new date
    // wins.
    const struct {
        Rhythm before, now;
        const char* following;
    } cases[] = {
        {{PAY_TWICE_A_MONTH, "4/15/23", "4/15/23", 15, 30, EndDays(15, 30)},
         {PAY_MONTHLY, "4/30/23", "4/30/23", 30},
         "5/1-5/31:5/30 6/1-6/30:6/30 7/1-7/31:7/30 "},
        {{PAY_MONTHLY, "5/5/24", "4/30/24", 5},
         {PAY_TWICE_A_MONTH, "6/5/24", "5/31/24", 5, 20},
         "6/1-6/15:6/20 6/16-6/30:7/5 7/1-7/15:7/20 "},
        {{PAY_MONTHLY, "1/9/24", "1/5/24"},
         {PAY_MONTHLY, "2/15/24", "2/10/24"},
         "2/11-3/10:3/15 3/11-4/10:4/15 4/11-5/10:5/15 "},
        {{PAY_TWICE_A_MONTH, "4/15/23", "4/15/23", 15, 30, EndDays(15, 30)},
         {PAY_QUARTERLY, "4/30/23", "4/30/23"},
         "5/1-7/31:7/31 8/1-10/31:10/31 11/1-1/31:1/31 "},
        {{PAY_MONTHLY, "3/30/23", "3/31/23", 30},
         {PAY_QUARTERLY, "4/30/23", "4/30/23"},
         "5/1-7/31:7/30 8/1-10/31:10/30 11/1-1/31:1/30 "},
        {{PAY_QUARTERLY, "1/30/23", "1/30/23", 2},
         {PAY_MONTHLY, "4/30/23", "4/30/23"},
         "5/1-5/30:5/30 5/31-6/30:6/30 7/1-7/30:7/30 "},
        {{PAY_MONTHLY, "3/30/23", "3/30/23", 30},
         {PAY_QUARTERLY, "4/30/23", "4/30/23"},
         "5/1-7/30:7/30 7/31-10/30:10/30 10/31-1/30:1/30 "},
        {{PAY_QUARTERLY, "1/9/24", "1/5/24"},
         {PAY_MONTHLY, "5/20/24", "5/15/24"},
         "5/16-6/15:6/20 6/16-7/15:7/20 7/16-8/15:8/20 "},
    };
    for (const auto& [before, now, following] : cases) {
        CPaySchedule schedule(MakeSchedule(before).GetRecNum(), featurePlain);
        // The old rhythm takes one step first, so that the change meets a schedule in motion: one
        // paid on 3/30 is at 4/30 before 4/30 is set again.
        schedule.IncrementPayDates();
        schedule.SetPayFrequency(now.frequency);
        schedule.SetNextLogicalPayDate(Day(now.pay));
        schedule.SetPayPeriodEndDate(Day(now.end));
        // Zero means that the row names no day, so the stored one stays. The monthly row after a
        // quarterly one with day 2 still has to be paid on the 30th of its new date.
        if (now.day1) schedule.SetDay1(now.day1);
        if (now.day2) schedule.SetDay2(now.day2);
        EXPECT_EQ(GoOn(schedule), following);
    }
}

TEST_F(PayrollTest, PeriodsLeaveNoGapInEightYears) {
    const struct {
        Rhythm rhythm;
        const char* pay;
    } cases[] = {
        {{PAY_TWICE_A_MONTH, "1/15/24", "1/15/24", 15, 31, EndDays(15, 31)}, "1/15/32"},
        {{PAY_TWICE_A_MONTH, "1/5/24", "12/30/23", 5, 20, EndDays(30, 14)}, "1/5/32"},
        {{PAY_TWICE_A_MONTH, "1/14/24", "1/13/24", 14, 30, EndDays(13, 29)}, "1/14/32"},
        {{PAY_MONTHLY, "1/31/24", "1/20/24", 31}, "1/31/32"},
        {{PAY_MONTHLY, "1/31/24", "1/31/24", 31}, "1/31/32"},
        {{PAY_QUARTERLY, "1/15/24", "1/10/24"}, "1/15/32"},
        {{PAY_QUARTERLY, "1/15/24", "12/31/23"}, "1/15/32"},
        {{PAY_WEEKLY, "1/5/24", "12/31/23"}, "12/26/31"},
    };
    for (const auto& [rhythm, pay] : cases) {
        CPaySchedule schedule(MakeSchedule(rhythm).GetRecNum(), featurePlain);
        // The value of the frequency serves as the number of paydays in a year. Weekly makes 8 *
        // 52 = 416 steps or 2912 days, ten short of eight years, which is why that row ends on
        // 12/26/31 and not on 1/5/32.
        for (int step = 0; step < 8 * rhythm.frequency; ++step) {
            // Must be taken before the step, which overwrites the end of the period: the next one
            // has to begin on the day after.
            const DateType32 expected = DateAdd(schedule.GetPayPeriodEndDate(), 1);
            schedule.IncrementPayDates();
            DateType32 begin = schedule.GetPayPeriodEndDate();
            schedule.GetPayPeriodBeginDate(begin);
            // Stops at the first gap, which would otherwise be followed by up to hundreds of
            // steps. The texts make a failure readable as dates.
            ASSERT_EQ(DateToString(begin), DateToString(expected)) << rhythm.pay;
        }
        EXPECT_EQ(schedule.GetNextLogicalPayDate(), Day(pay));
    }
}

// In February 2023 both the 28th and the 31st fall on 2/28, so the first step leaves the payday
// where it is and moves only the end of the period, from 2/10 to 2/25.
TEST_F(PayrollTest, TwoPaydaysOnTheLastOfFebruaryPayTwoPeriods) {
    CPaySchedule schedule(
        MakeSchedule({PAY_TWICE_A_MONTH, "2/28/23", "2/10/23", 28, 31, EndDays(10, 25)})
            .GetRecNum(),
        featurePlain);
    // The days from the period's end on 2/10 to the payday on 2/28.
    EXPECT_EQ(schedule.GetDelayPayPeriodEndToRunPayroll(), 18);
    for (const auto& [pay, end] :
         {std::pair{"2/28/23", "2/25/23"}, {"3/28/23", "3/10/23"}, {"3/31/23", "3/25/23"}}) {
        schedule.IncrementPayDates();
        EXPECT_EQ(schedule.GetNextLogicalPayDate(), Day(pay));
        EXPECT_EQ(schedule.GetPayPeriodEndDate(), Day(end));
    }
}

TEST(BusinessDays, LeaveOutWeekendsAndFederalHolidays) {
    std::string closed;
    for (DateType32 date = Day("1/1/27"); date.year == 2027; date = DateAdd(date, 1)) {
        const bool isWeekend = DayOfWeek(date) == saturday || DayOfWeek(date) == sunday;
        // Equal values mean a surprise either way: a weekday that is closed, or a weekend day that
        // counts as open. A holiday on a Sunday closes the Monday, as 7/5 shows, but one on a
        // Saturday doesn't close the Friday, so 6/18 and 12/24 are not in the list.
        if (isWeekend == DateIsBusinessDay(date)) closed += Short(date) + " ";
    }
    // Two holidays of that year are Saturdays, and one is a Sunday.
    EXPECT_EQ(closed, "1/1 1/18 2/15 5/31 7/5 9/6 10/11 11/11 11/25 ");
    // Juneteenth has been a federal holiday since 2021, so the same date is an ordinary Friday in
    // 2020.
    EXPECT_FALSE(DateIsBusinessDay(Day("6/19/24")));
    EXPECT_TRUE(DateIsBusinessDay(Day("6/19/20")));
}

TEST_F(PayrollTest, TheServicePaysOnBusinessDays) {
    // The Sunday after Independence Day, a Friday.
    const CPaySchedule schedule(MakeSchedule({PAY_WEEKLY, "7/6/25", "7/1/25"}).GetRecNum(),
                                featurePlain);
    const auto actual = [&](bool funding) {
        DateType32 date;
        schedule.GetNextActualPayDate(date, funding);
        return Short(date);
    };
    using namespace PayrollService;
    // The funding days have no effect until the service runs: the next line still gets the
    // schedule's own Sunday.
    EXPECT_OK(SetFundingDays(4));
    EXPECT_EQ(actual(true), "7/6");
    EXPECT_OK(SetState(assisted, running));
    // Four business days back from Sunday 7/6 are 7/3, 7/2, 7/1 and 6/30, as 7/4 is a holiday and
    // 7/5 a Saturday. The payday itself stays on the Sunday.
    EXPECT_EQ(actual(false) + " " + actual(true), "7/6 6/30");
    EXPECT_OK(SetState(directDeposit, running));
    // With direct deposit the payday moves back to the last business day, 7/3, and the four days
    // are counted from there: 7/2, 7/1, 6/30, 6/27.
    EXPECT_EQ(actual(false) + " " + actual(true), "7/3 6/27");
}
