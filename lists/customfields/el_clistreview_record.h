// What the list review keeps of one account, item or payroll item that was added, changed, deleted
// or merged since an accountant last looked at it.
#pragma once

#include <cstdint>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/row_text.h"
#include "platform/wagetools/payment_schedule.h"

enum ReviewState : std::int16_t { awaitingReview = 1, reviewed = 99 };
enum ReviewedAction : std::int16_t {
    elementWasAdded = 1,
    elementWasModified = 2,
    elementWasDeleted = 3,
    elementWasMerged = 4,
};

// What record and row both have. Its record numbers tell of the past: they keep nothing in use and
// follow no merge.
struct ListReviewValues {
    char name[64] = {};  // the record's own

    // The element, and what was done to it.
    std::int32_t edlistId = 0;
    OvEnumerations::EdListTypeType edlistType = {};
    char elementName[64] = {};                // qualified, as it was first recorded
    std::int16_t listElementType = 0;         // within its list
    std::int16_t accountantReviewedType = 0;  // a ReviewState
    std::int16_t actionPerformedType = 0;     // a ReviewedAction

    // What it had before; only what has changed is recorded.
    std::int32_t parentId = 0;
    std::int16_t isActive = 0;  // 1 for active, 2 for inactive
    std::int16_t isNew = 0;     // of a fixed asset: 1 for used, 2 for new
    std::int16_t accountType = 0;
    char accountNum[8] = {};
    std::int16_t taxLineIdNum = 0;
    std::int16_t itemType = 0;
    std::int32_t cogsAccountId = 0;
    std::int32_t incomeAccountId = 0;
    std::int32_t expenseAccountId = 0;
    std::int32_t assetAccountId = 0;
    std::int32_t salesTaxCodeId = 0;
    std::int32_t unitSetId = 0;
    BalType salesPricePct;
    DateType32 purchaseDate;
    BalType purchaseCost;
    DateType32 saleDate;
    BalType grossSaleAmt;
    BalType salesExpenseAmt;
    std::int16_t payrollItemType = 0;
    std::int32_t agencyIdOrTaxAuthority = 0;
    std::int32_t liabilityAccountId = 0;
    std::int32_t liabilityAccountId2 = 0;
    BalType defaultRatePct;
    BalType limitAmt;
    std::int16_t taxTrackingType = 0;
    LiabilityPayment::PaymentScheduleType paymentSchedule = {};
    std::int16_t depositFrequency = 0;
    std::int32_t salesTaxItemId = 0;
    std::int16_t is1099Vendor = 0;
    std::int32_t vendorPrefillAct1 = 0;
    std::int32_t vendorPrefillAct2 = 0;
    std::int32_t vendorPrefillAct3 = 0;
    std::int16_t isTaxable = 0;
    char salesTaxCode[4] = {};
    BalType newCodeRate;  // of a workers' compensation code
    DateType32 startDateForWCNewCode;
    BalType modificationFactor;

    // What it was merged into.
    char mergedToName[64] = {};
    std::int16_t mergedToType = 0;
    std::int32_t mergedToId = 0;
};

struct ListReviewType : ListReviewValues {
    // Empties all but the transaction count.
    void Clear();

    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int16_t hidden = 0;
    std::int16_t deleted = 0;
    std::int16_t toBeDeleted = 0;
    char notes[4096] = {};  // of the reviewer
    std::int32_t transactionCount = 0;
};

struct ListReviewRowStart {
    EdListItemHdrTag header;
};
struct ListReviewRow : ListReviewRowStart, ListReviewValues {
    RowText<sizeof(ListReviewType::notes)> notes;
};
