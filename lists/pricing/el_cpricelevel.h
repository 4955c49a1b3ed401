// Price levels: rules by which a customer pays other prices than everybody else. A level raises or
// lowers all prices by one percentage and rounds them, or has a price for each item, in a currency.
#pragma once

#include <limits>

#include "lists/pricing/el_cpricelevel_codes.h"
#include "lists/pricing/el_cpricelevel_record.h"
#include "lists/pricing/level_element.h"

DECLARE_ELEMENT_CLASS(CCurrency);
class BalTypeRounder;
class PriceLevelEditState;

class CPriceLevel
    : public LevelElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr> {
  public:
    using LevelElement::LevelElement;
    static constexpr char holderCheck[] = "m_pPriceLevel != 0";
    static constexpr auto perItem = OvEnumerations::PRICELEVEL_PER_ITEM;
    static const SmallListInfo info;
    static const TransactionUse use;
    static const DataListInfo oldLayout;
    static ElfListSubformHandler* NewSearchHandler();
    // Packed records have their amounts in six bytes, whatever the version of their file.
    static constexpr int updateVersion = 0, layoutVersion = std::numeric_limits<int>::max();

    LIST_FIELD(Type, type, TypeBinder, AnyValue);
    LIST_FIELD(PLValue, value, PLValueBinder, CheckValue);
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

    ResultCode ValidateItemType(const CItem& item) const override;
    // The views of the item list that hold the items which pass that test.
    static const UList<short>& GetItemIterViewList();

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

    // These change a price that is written when the level is saved.
    virtual ResultCode SetItemPrice(const CItem& item, const BalType& price);
    virtual ResultCode AdjustItemPrice(const CItem& item, MarkupType base,
                                       const BalType& percentage);
    // A row whose item has no such base stays as it is, which is no failure.
    virtual ResultCode AdjustPrice(PriceLevelTableRow* row, MarkupType base,
                                   const BalType& percentage, const BalTypeRounder& rounder);
    // The same for prices in a currency, at its latest exchange rate.
    virtual ResultCode AdjustCustomPrice(PriceLevelTableRow* row, MarkupType base,
                                         const BalType& percentage, const BalTypeRounder& rounder,
                                         const CCurrency& currency,
                                         OvEnumerations::PriceLevelTypeType type);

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

    // The edit form, see el_pricelevel_form.h.
    void InitializeEditForm(FormWinTag* form, short view) override;
    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    ResultCode FormButtonClick(FormWinTag* form, short object, short tab) override;
    void FinishSeparateEdit(FormWinTag* form, bool flag, void* editState) override;
    void ElementPostProcess(void* editState) override;
    void SetTypeUI(FormWinTag* form);
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    void ShowHideRounding(FormWinTag* form, OvEnumerations::PriceRoundChoiceType choice);
    enum PriceControlsAction { enablePriceControls = 0, disablePriceControls = 1 };
    static void EnablePriceControls(FormWinTag* form, PriceControlsAction action);
    ResultCode DoAdjustClick(PriceLevelEditState* state, FormWinTag* form);
    void AdjustAllSelectedPrices(FormWinTag* form, PriceLevelEditState* state);

  private:
    static constexpr const RoundingRules& rounding = priceLevelRounding;

    LevelEditState* NewEditState() const override;
    ResultCode ValidateEditState(void* editState) const;
    // `rate` is what one of the level's currency is worth at home.
    ResultCode AdjustAtRate(PriceLevelTableRow* row, MarkupType base, const BalType& percentage,
                            const BalTypeRounder& rounder, float rate) const;
    ResultCode CheckCurrency(const CCurrency& currency) const;
    static ResultCode CheckValue(const BalType& value) {
        return LowersTooMuch(value) ? PriceLevelResult::lowersTooMuch : Result::ok;
    }
};

using RefCountedPriceLevelType = RefCountedRecord<PriceLevelType>;

inline constexpr ListOrder PriceLevelCompare = CompareByName;
inline constexpr ListOrder PriceLevelNameCompare = CompareByName;
ListProcedure PriceLevelProc;

extern template class RefCountedRecord<PriceLevelType>;
extern template class ListElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr>;
