// A price rule as the company file and the list cache hold it.
#pragma once

#include "lists/pricing/el_cpricerule_conditions.h"
#include "lists/pricing/rounding.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/rollbook/list.h"
#include "platform/toolbench/dates.h"

enum PriceRuleTypeType : std::int32_t {
    PRICERULE_GENERAL = 3,
    PRICERULE_QUANTITY_DISCOUNT = 4,
};

// What the value of a rule is applied to.
enum CalcMethodType : std::int32_t {
    CALC_FROM_BASE_PRICE = 1,
    CALC_FROM_COST = 2,
    CALC_FIXED_PRICE = 3,  // the value is the price
};

struct PriceRuleFields {
    // The last day of a saved rule that has none, so that queries need only compare.
    static constexpr DateType32 noEnd{31, 12, 9999};
    static constexpr BalType noQuantity{BalType::blank | BalType::quantity, {}};

    char name[64] = {};
    char description[65] = {};
    PriceRuleTypeType type = PRICERULE_GENERAL;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t exclusive = 0;
    std::uint8_t lessCost = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    DateType32 fromDate = GetSystemDate();
    DateType32 toDate;
    std::uint8_t includeInactiveForOverrides = 0;
    OvEnumerations::RoundingMethodType roundingMethod = OvEnumerations::ROUND_NONE;
    CalcMethodType calcMethod = CALC_FROM_BASE_PRICE;
    BalType value = blankReduction;  // a percentage or an amount; a negative one lowers the price
    BalType roundToAmount = DefaultRoundToAmount();
    BalType roundingOffset;
    BalType calcPriceLow;
    BalType calcPriceHigh;
    BalType qtyLow = noQuantity;
    BalType qtyHigh = noQuantity;
    std::int32_t transactionCount = 0;
    std::int32_t currency = HomeCurrencyId();
    std::int32_t unit = 0;  // of the quantities
    std::int32_t item = 0;  // of a quantity discount
    // Follows from the item and the conditions. Only such a rule has to be tried on every sale; the
    // others are found by what they name.
    std::uint8_t namesNothing = 1;

    const char* FirstChar() const { return reinterpret_cast<const char*>(this); }
    // Behind the fields that are compared byte by byte.
    const char* LastChar() const { return reinterpret_cast<const char*>(&value); }
};

struct PriceRuleType : PriceRuleFields {
    using Plain = PriceRuleFields;

    PriceRuleType() = default;
    explicit PriceRuleType(FeatureType) {}
    // Its quantities, item, conditions and custom prices don't count.
    bool operator==(const PriceRuleType& other) const;
    void Clear() { *this = PriceRuleType(); }
    // Drops the first element where the rule names both. Answers whether it does so anywhere.
    bool DropMerged(const CAbstractEdListElement& merged, const CAbstractEdListElement& survivor);

    CEntityMgrCollection conditions;
    CPerItemManager perItems;
};

struct PriceRuleRow {
    EdListItemHdrTag header;
    char name[64];
    char description[65];
    PriceRuleTypeType type;
    BalType value;
    std::uint8_t exclusive;
    std::uint8_t lessCost;
    DateType32 fromDate;
    DateType32 toDate;
    OvEnumerations::RoundingMethodType roundingMethod;
    CalcMethodType calcMethod;
    BalType roundToAmount;
    BalType roundingOffset;
    BalType calcPriceLow;
    BalType calcPriceHigh;
    BalType qtyLow;
    BalType qtyHigh;
    std::int32_t currency;
    std::int32_t unit;
    std::uint8_t includeInactiveForOverrides;
};
static_assert(sizeof(PriceRuleRow) == 264);
