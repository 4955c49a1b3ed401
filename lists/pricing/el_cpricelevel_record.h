// A price level as the company file and the list cache hold it.
#pragma once

#include <cstddef>

#include "frame/registry.h"
#include "lists/pricing/rounding.h"
#include "platform/rollbook/list_record.h"

namespace OvEnumerations {
enum PriceLevelTypeType : std::int32_t { PRICELEVEL_FIXED = 0, PRICELEVEL_PER_ITEM = 1 };
}  // namespace OvEnumerations

// What the adjustment of an item's price by a percentage starts from.
enum MarkupType : std::int32_t {
    MARKUP_STANDARD_PRICE = 0,
    MARKUP_COST = 1,
    MARKUP_CUSTOM_PRICE = 2,
};

struct PriceLevelFields {
    char name[32] = {};
    OvEnumerations::PriceLevelTypeType type = OvEnumerations::PRICELEVEL_FIXED;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t migratedToRules = 0;
    std::int16_t delCount = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    OvEnumerations::RoundingMethodType roundingMethod = OvEnumerations::ROUND_NONE;
    BalType value = blankReduction;  // the fixed percentage; a negative one lowers prices
    BalType roundToAmount = DefaultRoundToAmount();
    BalType roundingOffset;
    std::int32_t transactionCount = 0;
    std::int32_t currency = 0;
};

struct PriceLevelType : ListRecord<PriceLevelType, PriceLevelFields, GetPriceLevelListPtr> {
    using ListRecord::ListRecord;
    // Around the fields that are compared byte by byte.
    const char* FirstChar() const { return name; }
    const char* LastChar() const { return reinterpret_cast<const char*>(&value); }
};
static_assert(offsetof(PriceLevelType, value) == 56 && offsetof(PriceLevelType, currency) == 88);

struct PriceLevelRow {
    EdListItemHdrTag header;
    char name[32];
    BalType value;
    OvEnumerations::PriceLevelTypeType type;
    BalType roundToAmount;
    BalType roundingOffset;
    std::uint8_t migratedToRules;
    OvEnumerations::RoundingMethodType roundingMethod;
    std::int32_t currency;
};
static_assert(offsetof(PriceLevelRow, currency) == 104 && sizeof(PriceLevelRow) == 112);
