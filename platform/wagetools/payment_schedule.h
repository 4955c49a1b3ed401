// How often a company pays a payroll liability, where it has chosen that itself.
#pragma once

#include <cstdint>

namespace LiabilityPayment {
// People are offered none, and those from annual to weekly. Stored schedules may have the others.
enum PaymentScheduleType : std::int32_t {
    noSchedule = 0,
    otherQuarterly = 1,
    otherMonthly = 2,
    unnamed = 3,
    nextBankingDay = 4,
    annual = 5,
    quarterly = 6,
    monthly = 7,
    weekly = 8,
    otherAnnual = 9,
    otherNextBankingDay = 10,
};

// Both are empty for a type that there isn't. The identifier is that of the payment rules.
const char* NameForPaymentScheduleType(PaymentScheduleType type);
const char* FrequencyIDForPaymentScheduleType(PaymentScheduleType type);
}  // namespace LiabilityPayment
