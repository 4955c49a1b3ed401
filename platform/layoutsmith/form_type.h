// The kinds of forms that a business prints or sends, each with templates of its own.
#pragma once

#include <cstdint>

namespace OvEnumerations {

enum CustomFormType : std::int32_t {
    CF_INVOICE,
    CF_CREDIT_MEMO,
    CF_SALES_RECEIPT,
    CF_PURCHASE_ORDER,
    CF_STATEMENT,
    CF_ESTIMATE,
    CF_SALES_ORDER,
    CF_BUILD_ASSEMBLY,
    CF_PAYMENT_RECEIPT,
    CF_BILL_PAYMENT,
    CF_NUMFORMTYPES,
};

}  // namespace OvEnumerations
