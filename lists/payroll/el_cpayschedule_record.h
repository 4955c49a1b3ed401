// The record of a pay schedule, and its row in the list cache.
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/rollbook/list.h"
#include "platform/wageworks/pay_period.h"

struct PayScheduleType {
    char name[32] = {};
    OvEnumerations::OVPPayPeriod payFrequency = OvEnumerations::PAY_EVERY_OTHER_WEEK;
    DateType32 nextPayDate;    // whether or not banks are open that day
    DateType32 periodEndDate;  // of the period that is paid then
    // The pay days of the month; for a schedule of weeks the first is the day of the week. Where
    // periods last for whole months and nobody has chosen a pay day, the second is that of the last
    // pay date.
    std::int16_t day1 = 0;
    std::int16_t day2 = 0;
    // When it is set, a period that ends with its month counts as ending on the 31st.
    std::int16_t isActive = 0;
    std::uint8_t deleted = 0;
    // Twice a month: the day on which the first period ends, and in the high byte the second. Where
    // periods last for whole months, both are the day on which they end, from the second period on.
    std::int16_t periodEndDays = 0;
    std::uint8_t reserved[2] = {};
    std::uint8_t hidden = 0;
    alignas(2) std::uint8_t toBeDeleted = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
};
static_assert(sizeof(PayScheduleType) == 72 && offsetof(PayScheduleType, periodEndDays) == 52 &&
              offsetof(PayScheduleType, toBeDeleted) == 58);

struct PayScheduleRow {
    EdListItemHdrTag header;
    char name[32];
    OvEnumerations::OVPPayPeriod payFrequency;
    DateType32 nextPayDate;
    DateType32 periodEndDate;
    std::int16_t day1;
    std::int16_t day2;
    std::int16_t isActive;
    char reserved82[2];
    std::int16_t periodEndDays;
    char reserved86[18];
};
static_assert(sizeof(PayScheduleRow) == 104 && offsetof(PayScheduleRow, periodEndDays) == 84);
