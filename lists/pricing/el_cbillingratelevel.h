// Billing rate levels: what a service is charged at when a certain vendor, employee or other name
// does the work. A level has one rate for all services, or a rate for each.
#pragma once

#include "lists/pricing/el_cbillingratelevel_codes.h"
#include "lists/pricing/el_cbillingratelevel_record.h"
#include "lists/pricing/level_element.h"

class CBillingRateLevel : public LevelElement<CBillingRateLevel, BillingRateLevelInternalDataType,
                                              BillingRateLevelRow, GetBillingRateLevelListPtr> {
  public:
    // What an adjustment by a percentage starts from.
    enum BillingRateMarkupType : std::int32_t { fromStandardRate = 0, fromCustomRate = 1 };

    using LevelElement::LevelElement;
    static constexpr char holderCheck[] = "m_pRefCountedBRL != 0";
    static constexpr auto perItem = OvEnumerations::BILLINGRATELEVEL_TYPE_PERITEM;
    static const std::span<const ListResultText> results;

    LIST_FIELD(Type, type, TypeBinder, AnyValue);
    LIST_FIELD(FixedRate, value, FixedRateBinder, AnyValue);

    // False, and `rate` as it was, when the level has none for the item.
    bool CalcBillingRate(const CItem& item, BalType& rate) const;
    virtual ResultCode ValidateItemType(const CItem& item) const;

    // The rates in the company file, by the item's record number.
    ResultCode GetItemBillingRate(int item, BalType& rate) const {
        return GetStoredPrice(item, rate);
    }
    bool HasItemBillingRate(int item) const { return HasStoredPrice(item); }
    ResultCode SetItemBillingRate(int item, const BalType& rate);
    ResultCode RemoveItemBillingRate(int item) { return RemoveStoredPrice(item); }
    ResultCode ReadBillingRateLevelTable(PriceLevelTable* table) const {
        return ReadStoredPrices(table, "pBillingRateLevelTable");
    }
    static void GetBillingRateLevelsListForGivenItem(const CItem& item, std::vector<long>& levels) {
        FindLevelsOf(item, levels);
    }

    virtual Util::TString GetTypeStr() const;
    virtual Util::TString GetDetailsStr() const { return GetDetailsStr(GetType(), GetFixedRate()); }
    static Util::TString GetDetailsStr(OvEnumerations::BillingRateLevelTypeType type, BalType rate);

    void DumpData(const char* file) override;
};

using RefCountedBillingRateLevelType = RefCountedRecord<BillingRateLevelInternalDataType>;

inline constexpr ListOrder BillingRateLevelCompare = CompareByName;
inline constexpr ListOrder BillingRateLevelNameCompare = CompareByName;
ListProcedure BillingRateLevelProc;

extern template class RefCountedRecord<BillingRateLevelInternalDataType>;
extern template class ListElement<CBillingRateLevel, BillingRateLevelInternalDataType,
                                  BillingRateLevelRow, GetBillingRateLevelListPtr>;
