// Billing rate levels: what a service is charged at when a certain vendor, employee or other name
// does the work. A level has one rate for all services, or a rate for each.
#pragma once

#include "lists/pricing/el_cbillingratelevel_codes.h"
#include "lists/pricing/el_cbillingratelevel_record.h"
#include "lists/pricing/level_element.h"

class BillingRateLevelEditState;

class CBillingRateLevel : public LevelElement<CBillingRateLevel, BillingRateLevelInternalDataType,
                                              BillingRateLevelRow, GetBillingRateLevelListPtr> {
  public:
    // What an adjustment by a percentage starts from.
    enum BillingRateMarkupType : std::int32_t { fromStandardRate = 0, fromCustomRate = 1 };

    using LevelElement::LevelElement;
    static constexpr char holderCheck[] = "m_pRefCountedBRL != 0";
    static constexpr auto perItem = OvEnumerations::BILLINGRATELEVEL_TYPE_PERITEM;
    static const SmallListInfo info;
    static const TransactionUse use;
    static const DataListInfo oldLayout;
    static ElfListSubformHandler* NewSearchHandler();
    static constexpr int updateVersion = 700, layoutVersion = updateVersion;
    static bool MendOldRecord(int version, BillingRateLevelInternalDataType&) {
        return version < layoutVersion;
    }

    LIST_FIELD(Type, type, TypeBinder, AnyValue);
    LIST_FIELD(FixedRate, value, FixedRateBinder, AnyValue);

    // False, and `rate` as it was, when the level has none for the item.
    bool CalcBillingRate(const CItem& item, BalType& rate) const;
    ResultCode ValidateItemType(const CItem& item) const override;
    // The views of the item list that hold the items which pass that test.
    static const UList<short>& GetItemViewList();

    // These change a rate that is written when the level is saved.
    virtual ResultCode SetItemBillingRate(const CItem& item, const BalType& rate);
    virtual ResultCode AdjustItemBillingRate(const CItem& item, BillingRateMarkupType base,
                                             const BalType& percentage);
    // A row that has no such base stays as it is, which is no failure.
    virtual ResultCode AdjustBillingRate(PriceLevelTableRow* row, BillingRateMarkupType base,
                                         const BalType& percentage);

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

    ResultCode Validate(FormWinTag* form, void* editState) override;
    void DumpData(const char* file) override;

    // The edit form, see el_billingratelevel_form.h.
    void InitializeEditForm(FormWinTag* form, short view) override;
    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    ResultCode FormButtonClick(FormWinTag* form, short object, short tab) override;
    void FinishSeparateEdit(FormWinTag* form, bool flag, void* editState) override;
    void ElementPostProcess(void* editState) override;
    void SetTypeUI(FormWinTag* form);
    short BeforeKey(short object, KeyEvenInfoTag* key, FormWinTag* form) override;

  protected:
    // Nothing is rounded to cents.
    void MarkupBillingRate(BalType& rate, const BalType& percentage) const;
    void AdjustAllSelectedBillingRates(FormWinTag* form, BillingRateLevelEditState* state);

  private:
    LevelEditState* NewEditState() const override;
};

using RefCountedBillingRateLevelType = RefCountedRecord<BillingRateLevelInternalDataType>;

inline constexpr ListOrder BillingRateLevelCompare = CompareByName;
inline constexpr ListOrder BillingRateLevelNameCompare = CompareByName;
ListProcedure BillingRateLevelProc;

extern template class RefCountedRecord<BillingRateLevelInternalDataType>;
extern template class ListElement<CBillingRateLevel, BillingRateLevelInternalDataType,
                                  BillingRateLevelRow, GetBillingRateLevelListPtr>;
