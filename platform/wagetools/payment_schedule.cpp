#include "platform/wagetools/payment_schedule.h"

#include <iterator>

namespace LiabilityPayment {
namespace {

// By the number of the type.
constexpr struct {
    const char *name, *frequencyID;
} types[] = {
    {"None", ""},
    {"Quarterly", "QUARTERLY"},
    {"Monthly", "MONTHLY"},
    {"Other", ""},
    {"Next banking day", "NEXTBANKINGDAY"},
    {"Annually", "ANNUAL"},
    {"Quarterly", "QUARTERLY"},
    {"Monthly", "MONTHLY"},
    {"Weekly", "WEEKLY"},
    {"Annually", "ANNUAL"},
    {"Next banking day", "NEXTBANKINGDAY"},
};

bool Exists(PaymentScheduleType type) { return type >= 0 && type < std::ssize(types); }

}  // namespace

const char* NameForPaymentScheduleType(PaymentScheduleType type) {
    return Exists(type) ? types[type].name : "";
}

const char* FrequencyIDForPaymentScheduleType(PaymentScheduleType type) {
    return Exists(type) ? types[type].frequencyID : "";
}

}  // namespace LiabilityPayment
