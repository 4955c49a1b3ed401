// What the price rules are asked, and what they answer: the description of a sale, and one rule
// that matches it, with what has been worked out for that rule since.
#pragma once

#include <array>
#include <cstring>
#include <string_view>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/tstring.h"
#include "platform/entrymill/item_types.h"

// A value with its getter, its setter and what it is at first.
#define VALUE(Type, Name, ...)                              \
  private:                                                  \
    Type m_##Name{__VA_ARGS__};                             \
                                                            \
  public:                                                   \
    const Type& Get##Name() const { return m_##Name; }      \
    void Set##Name(const Type& value) { m_##Name = value; } \
    static_assert(true)

inline constexpr BalType unsetAmount{BalType::neverSet | BalType::blank, {}};
inline constexpr BalType unsetQuantity{BalType::neverSet | BalType::blank | BalType::quantity, {}};
inline bool IsSet(const BalType& amount) { return !amount.IsNeverSet(); }

// Elements go by their record numbers.
class PriceRulesQueryData {
  public:
    static constexpr int none = -1;
    static constexpr int customFields = 30;
    static constexpr auto anyItemType = static_cast<OvEnumerations::ItemTypeType>(32767);
    using CustomText = char[31];

    VALUE(DateType32, TransDate);
    VALUE(Util::TString, ItemIdList);  // as "3,17,4"
    VALUE(int, ItemId, none);
    VALUE(OvEnumerations::ItemTypeType, ItemType, anyItemType);
    VALUE(int, CustomerID, none);
    VALUE(int, ItemClass, none);
    VALUE(int, SiteId, none);
    VALUE(int, SalesRep, none);
    VALUE(int, JobTypeId, none);
    VALUE(int, CustomerCurrencyId, none);
    VALUE(int, HomeCurrencyId, none);
    VALUE(BalType, Quantity, unsetAmount);
    VALUE(Util::TString, CouponCode);
    VALUE(Util::TString, PriceRulemMultipleItemList);
    VALUE(int, CategoryId, none);
    VALUE(int, CategoryEnabled);
    const BalType& Getquantity() const { return GetQuantity(); }

    void GetNameCustomField(int slot, CustomText& text) const {
        std::strcpy(text, m_custom.at(slot).text);
    }
    // A text that is too long is cut.
    void SetNameCustomField(int slot, const char* text) {
        CustomText& kept = m_custom.at(slot).text;
        kept[std::string_view(text).copy(kept, sizeof kept - 1)] = 0;
    }
    int GetNameCustomFieldGlobalIndex(int slot) const { return m_custom.at(slot).index; }
    void SetNameCustomFieldGlobalIndex(int slot, int index) { m_custom.at(slot).index = index; }

  private:
    struct CustomField {
        CustomText text = {};
        int index = none;
    };
    std::array<CustomField, customFields> m_custom;
};

class PriceRuleItem {
  public:
    // The kind of the rule to which one has lost.
    enum Conflict { noConflict, toExclusive, toFixedPrice, toCost, toBasePrice };
    // Rules act in the order of these bits.
    enum Calculation {
        firstKindOfValue = 1,
        secondKindOfValue = 2,
        exclusive = 16,
        fixedPrice = 32,
        fromCost = 64,
        fromBasePrice = 128,
    };

    PriceRuleItem() = default;
    explicit PriceRuleItem(const PriceRuleItem* other) { CopyAll(*other); }
    void CopyAll(const PriceRuleItem& other) { *this = other; }

    VALUE(long, PriceRuleId, -1);
    VALUE(Util::TString, PriceRuleName);
    VALUE(long, PriceRuleType);
    VALUE(BalType, PriceRuleRoundOffset, unsetAmount);
    VALUE(BalType, PriceRuleRoundToAmount, unsetAmount);
    VALUE(long, PriceRuleRoundingMethod);
    VALUE(long, PriceRuleCurrencyType, -1);
    VALUE(Util::TString, PriceRuleDescription);
    VALUE(DateType32, PriceRuleFromDate);
    VALUE(DateType32, PriceRuleToDate);
    VALUE(BalType, PriceRuleQuantityLow, unsetQuantity);
    VALUE(BalType, PriceRuleQuantityMax, unsetQuantity);
    VALUE(BalType, PriceRuleCalcPriceLow, unsetAmount);
    VALUE(BalType, PriceRuleCalcPriceMax, unsetAmount);
    VALUE(long, PriceRuleCalcMethodType);
    VALUE(BalType, PriceRuleValuePercent, unsetQuantity);
    VALUE(BalType, PriceRuleValueAmount, unsetAmount);
    VALUE(long, PriceRuleUnitId);
    VALUE(long, PriceRuleIsLessCostBool);
    VALUE(long, PriceRuleIsExclusiveBool);
    VALUE(long, PriceRuleIsHiddenBool);
    VALUE(long, PriceRuleIsDeletedBool);
    VALUE(long, PriceRuleIsDeletePendingBool);
    VALUE(long, GetPriceRuleTimestamp);
    VALUE(long, GetPriceRuleModtimestamp);
    VALUE(long, GetPriceRuleCompanyId);
    VALUE(long, GetPriceRuleMigratedFromLevelId);
    VALUE(long, ItemId, -1);  // for which it was found

    // What it makes of the price that the rules before it have left, and of the base price.
    VALUE(BalType, ComputedPrice, unsetAmount);
    VALUE(BalType, ComputedPriceFromBase, unsetAmount);
    VALUE(bool, RuleApplied);
    VALUE(Util::TString, RuleStr);  // as "10% Off Base Price"
    VALUE(int, PriceRuleCalculationType);

    // The percentage if it is set, or else the amount.
    BalType GetValue() const {
        return IsSet(m_PriceRuleValuePercent) ? m_PriceRuleValuePercent : m_PriceRuleValueAmount;
    }
    int GetPriceRuleConflictType() const { return m_conflict.type; }
    int GetPriceRuleConflictValue() const { return m_conflict.ruleBefore; }
    int GetPriceRuleConflictOtherData() const { return m_conflict.position; }
    void SetPriceRuleConflict(int type, int ruleBefore, int position) {
        m_conflict = {type, ruleBefore, position};
    }

  private:
    struct {
        int type, ruleBefore, position;
    } m_conflict = {};
};

#undef VALUE

using PriceRuleItems = std::vector<PriceRuleItem>;
