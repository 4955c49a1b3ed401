// What kind of payment a payment method stands for.
#pragma once

#include <cstdint>

namespace OvEnumerations {

enum PayMethTypeType : std::int32_t {
    PAYMETH_CASH = 0,
    PAYMETH_CHECK = 1,
    PAYMETH_AMERICAN_EXPRESS = 2,
    PAYMETH_DISCOVER = 3,
    PAYMETH_MASTERCARD = 4,
    PAYMETH_VISA = 5,
    PAYMETH_OTHER = 6,
    PAYMETH_OTHER_CREDIT_CARD = 7,
    PAYMETH_DEBIT_CARD = 8,
    PAYMETH_GIFT_CARD = 9,
    PAYMETH_E_CHECK = 10,
};

}  // namespace OvEnumerations

// The kind that people mean by a name such as "Visa" or "Check no."; PAYMETH_OTHER for a name that
// says nothing about it.
OvEnumerations::PayMethTypeType InferTypeFromPaymentMethodName(const char* name);
