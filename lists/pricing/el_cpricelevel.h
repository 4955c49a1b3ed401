// Price levels: rules by which a customer pays other prices than everybody else. A level raises or
// lowers all prices by one percentage and rounds them, or has a price for each item, in a currency.
#pragma once

#include "lists/pricing/el_cpricelevel_codes.h"
#include "lists/pricing/el_cpricelevel_record.h"
#include "lists/pricing/level_element.h"

DECLARE_ELEMENT_CLASS(CCurrency);
class BalTypeRounder;

class CPriceLevel
    : public LevelElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr> {
  public:
    using LevelElement::LevelElement;
    static constexpr char holderCheck[] = "m_pPriceLevel != 0";
    static constexpr auto perItem = OvEnumerations::PRICELEVEL_PER_ITEM;
    static const std::span<const ListResultText> results;

    LIST_FIELD(Type, type, TypeBinder, AnyValue);
    LIST_FIELD(PLValue, value, PLValueBinder, AnyValue);
    LIST_FIELD(RoundingMethod, roundingMethod, RoundingMethodBinder, rounding.CheckMethod);
    LIST_FIELD(RoundingOffset, roundingOffset, RoundingOffsetBinder, rounding.CheckOffset);
    LIST_FIELD(MigratedToRules, migratedToRules, MigratedToRulesBinder, AnyValue);

    FIELD_PLACE(RoundToAmount, roundToAmount);
    virtual BalType GetRoundToAmount() const;
    FIELD_SETTER(RoundToAmount);
    FIELD_VALIDATOR(RoundToAmount, rounding.CheckRoundTo);
    FIELD_LISTENERS(RoundToAmount);
    FIELD_BINDER(RoundToAmount, RoundToAmountBinder, ValidateRoundToAmount);

    LIST_REFERENCE(Currency, CCurrency, currency, CurrencyBinder, CheckCurrency);
    int GetCurrencyId() const { return ReadRecNum(placeOfCurrency); }
    ResultCode SetCurrencyId(int currency);
    ResultCode ValidateCurrencyId(int currency) const;

    virtual ResultCode ValidateItemType(const CItem& item) const;

    BalTypeRounder GetRounder() const;
    // `price` comes as the item's own. False, and it stays so, when the level has none for the
    // item.
    bool CalcPriceLevel(const CItem& item, BalType& price) const;
    // A price that is itself a percentage isn't rounded.
    void MarkupPrice(BalType& price, const BalType& percentage,
                     const BalTypeRounder& rounder) const;
    // Appends the active levels that give the item a price in the currency.
    static void GetActivePriceLevels(const CItem& item,
                                     std::vector<std::unique_ptr<CPriceLevel>>& levels,
                                     const CCurrency& currency);

    // The prices in the company file, by the item's record number.
    ResultCode GetItemPrice(int item, BalType& price) const { return GetStoredPrice(item, price); }
    bool HasItemPrice(int item) const { return HasStoredPrice(item); }
    ResultCode SetItemPrice(int item, const BalType& price) { return StorePrice(item, price); }
    ResultCode RemoveItemPrice(int item) { return RemoveStoredPrice(item); }
    ResultCode ReadPriceLevelTable(PriceLevelTable* table) const {
        return ReadStoredPrices(table, "pPriceLevelTable");
    }
    static void GetPriceLevelsListForGivenItem(const CItem& item, std::vector<long>& levels) {
        FindLevelsOf(item, levels);
    }

    virtual Util::TString GetTypeStr() const;
    virtual Util::TString GetValueStr() const { return FormatValueStr(GetType(), GetPLValue()); }
    static Util::TString FormatValueStr(OvEnumerations::PriceLevelTypeType type, BalType value);

    ResultCode Validate(FormWinTag* form, void* editState) override;
    void DumpData(const char* file) override;

  private:
    static const RoundingRules rounding;

    ResultCode CheckCurrency(const CCurrency& currency) const;
};

using RefCountedPriceLevelType = RefCountedRecord<PriceLevelType>;

inline constexpr ListOrder PriceLevelCompare = CompareByName;
inline constexpr ListOrder PriceLevelNameCompare = CompareByName;
ListProcedure PriceLevelProc;

extern template class RefCountedRecord<PriceLevelType>;
extern template class ListElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr>;
