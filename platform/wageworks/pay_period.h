// How often an employee is paid, as the number of pay periods in a year.
#pragma once

#include <cstdint>

namespace OvEnumerations {
enum OVPPayPeriod : std::int32_t {
    PAY_PERIOD_NONE = 0,
    PAY_YEARLY = 1,
    PAY_QUARTERLY = 4,
    PAY_MONTHLY = 12,
    PAY_TWICE_A_MONTH = 24,
    PAY_EVERY_OTHER_WEEK = 26,
    PAY_WEEKLY = 52,
    PAY_DAILY = 365,
};
}  // namespace OvEnumerations
