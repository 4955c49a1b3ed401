// A billing rate level as the company file and the list cache hold it.
#pragma once

#include <cstddef>

#include "frame/registry.h"
#include "lists/pricing/price_level_table.h"
#include "platform/rollbook/list_record.h"

namespace OvEnumerations {
enum BillingRateLevelTypeType : std::int32_t {
    BILLINGRATELEVEL_TYPE_FIXED = 0,
    BILLINGRATELEVEL_TYPE_PERITEM = 1,
};
}  // namespace OvEnumerations

struct BillingRateLevelFields {
    char name[32] = {};
    OvEnumerations::BillingRateLevelTypeType type = OvEnumerations::BILLINGRATELEVEL_TYPE_FIXED;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint16_t delCount = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    BalType value = noPrice;  // the fixed rate
    std::int32_t transactionCount = 0;
};

struct BillingRateLevelInternalDataType
    : ListRecord<BillingRateLevelInternalDataType, BillingRateLevelFields,
                 GetBillingRateLevelListPtr> {
    using ListRecord::ListRecord;
    // Also the transaction count.
    void Clear() { GetBillingRateLevelListPtr()->m_info->Clear(this); }
    // The bounds of what is copied and compared as a block.
    const char* FirstChar() const { return name; }
    const char* LastChar() const { return reinterpret_cast<const char*>(&value); }
};
static_assert(offsetof(BillingRateLevelInternalDataType, value) == 52 &&
              sizeof(BillingRateLevelInternalDataType) == 68);

struct BillingRateLevelRow {
    EdListItemHdrTag header;
    char name[32];
    OvEnumerations::BillingRateLevelTypeType type;
    BalType value;
};
static_assert(offsetof(BillingRateLevelRow, value) == 68 && sizeof(BillingRateLevelRow) == 80);
