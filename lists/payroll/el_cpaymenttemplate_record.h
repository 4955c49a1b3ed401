// The record of a payment template, and its row in the list cache.
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/row_text.h"
#include "platform/wagetools/payment_schedule.h"

enum PaymentTemplateTypeType : std::int32_t {
    templateTypeNone = 0,
    templateRulesDefined = 1,
    templateUserDefined = 2,
};

struct PaymentTemplateType {
    char name[51] = {};
    // What the payment rules call the template, and what was chosen of all that they offer for it.
    char rulesTemplateID[32] = {};
    char rulesFrequencyID[32] = {};
    char rulesSubmitMethodID[32] = {};
    char agencyAccountNumber[21] = {};
    PaymentTemplateTypeType type = templateTypeNone;
    LiabilityPayment::PaymentScheduleType userFrequency{};
    std::int32_t userScheduleNum = 0;
    DateType32 userScheduleDate;
    bool isFrequencyOverridden = false;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    std::int32_t vendor = 0;
};
static_assert(offsetof(PaymentTemplateType, type) == 168 &&
              offsetof(PaymentTemplateType, vendor) == 200);

struct PaymentTemplateRow {
    EdListItemHdrTag header;
    RowText<51> name;
    RowText<32> rulesTemplateID;
    RowText<32> rulesFrequencyID;
    RowText<32> rulesSubmitMethodID;
    RowText<21> agencyAccountNumber;
    PaymentTemplateTypeType type;
    LiabilityPayment::PaymentScheduleType userFrequency;
    std::int32_t userScheduleNum;
    DateType32 userScheduleDate;
    std::int32_t vendor;
    bool isFrequencyOverridden;
};
static_assert(sizeof(PaymentTemplateRow) == 96);
