// Price rules: where its conditions hold, a rule raises or lowers an item's price or its cost, or
// fixes the price, for a range of dates and of quantities. Quantity discounts are rules too.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "lists/pricing/el_cpricerule_codes.h"
#include "lists/pricing/el_cpricerule_record.h"
#include "platform/rollbook/element_options.h"

class HandlePrefChange;
class PriceRuleEdit;

template <>
struct PlainPart<PriceRuleType> {
    using Type = PriceRuleFields;
};

// Most fields of a rule are set without its write lock, which is asked for when it is saved.
#define RULE_FIELD_WITHOUT_GETTER(Name, member, Binder, rule)                 \
    FIELD_PLACE(Name, member, .With(FieldPlace::unlocked));                   \
    FIELD_VALIDATOR(Name, rule);                                              \
    FIELD_LISTENERS(Name);                                                    \
    FIELD_BINDER(Name, Binder, Validate##Name);                               \
    virtual ResultCode Set##Name(Name##Given value, CBFunctor0 sender = {}) { \
        return Write(placeOf##Name, value, sender, Validate##Name(value));    \
    }
#define RULE_FIELD(Name, member, Binder, rule)             \
    RULE_FIELD_WITHOUT_GETTER(Name, member, Binder, rule); \
    FIELD_GETTER(Name)

class CPriceRule
    : public SmallListElement<CPriceRule, PriceRuleType, PriceRuleRow, GetPriceRuleListPtr>,
      public FinishedBeforeWrite {
  public:
    using SmallListElement::SmallListElement;
    static constexpr char holderCheck[] = "m_pPriceRule != 0";
    static const SmallListInfo info;

    ResultCode SetName(const char* name, CBFunctor0 sender = {}) override;
    ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender = {}) override;
    ResultCode SetMarkedForDeletion(unsigned char marked) override;

    RULE_FIELD(Type, type, TypeBinder, AnyValue);
    RULE_FIELD(PRValue, value, PRValueBinder, CheckValue);
    RULE_FIELD(FromDate, fromDate, FromDateBinder, CheckFromDate);
    RULE_FIELD_WITHOUT_GETTER(ToDate, toDate, ToDateBinder, CheckToDate);
    // The null date for a rule without an end, saved or not.
    virtual DateType32 GetToDate() const;
    RULE_FIELD(RoundingMethod, roundingMethod, RoundingMethodBinder, rounding.CheckMethod);
    RULE_FIELD(RoundToAmount, roundToAmount, RoundToAmountBinder, rounding.CheckRoundTo);
    RULE_FIELD(LessCost, lessCost, LessCostBinder, AnyValue);
    RULE_FIELD(IncludeInactiveForOverrides, includeInactiveForOverrides,
               IncludeInactiveForOverridesBinder, AnyValue);
    RULE_FIELD(QtyLow, qtyLow, QtyLowBinder, AnyValue);
    RULE_FIELD(QtyHigh, qtyHigh, QtyHighBinder, AnyValue);
    RULE_FIELD(CurrencyId, currency, CurrencyIdBinder, AnyValue);
    RULE_FIELD(UnitId, unit, UnitIdBinder, AnyValue);
    RULE_FIELD(ItemId, item, ItemIdBinder, AnyValue);

    LIST_FIELD(CalcMethod, calcMethod, CalcMethodBinder, CheckCalcMethod);
    LIST_FIELD(Exclusive, exclusive, IsExclusiveBinder, AnyValue);
    LIST_FIELD(CalcPriceLow, calcPriceLow, CalcPriceLowBinder, AnyValue);
    LIST_FIELD(CalcPriceHigh, calcPriceHigh, CalcPriceHighBinder, AnyValue);

    // These two setters don't ask their validators.
    FIELD_PLACE(Desc, description);
    FIELD_ALL_BUT_SETTER(Desc, DescriptionBinder, FitsOr<PriceRuleResult::descriptionTooLong>);
    virtual ResultCode SetDesc(DescGiven text, CBFunctor0 sender = {}) {
        return Write(placeOfDesc, text, sender);
    }
    FIELD_PLACE(RoundingOffset, roundingOffset, .With(FieldPlace::unlocked));
    FIELD_ALL_BUT_SETTER(RoundingOffset, RoundingOffsetBinder, rounding.CheckOffset);
    virtual ResultCode SetRoundingOffset(BalType offset, CBFunctor0 sender = {}) {
        return Write(placeOfRoundingOffset, offset, sender);
    }

    // The conditions, as in CEntityMgrCollection. Only setters make entries: the record may be
    // shared, and what was never written reads as empty.
    int GetConditionCount() const { return GetRecord().conditions.GetMgrCount(); }
    short GetEntityTypeId(int at) const { return GetCondition(at).GetEntityTypeId(); }
    ResultCode SetEntityTypeId(int at, short type);
    short GetEntityColumnId(int at) const { return GetCondition(at).GetEntityColumnId(); }
    ResultCode SetEntityColumnId(int at, short column);
    short GetEntityOperator(int at) const { return GetCondition(at).GetOperator(); }
    ResultCode SetEntityOperator(int at, short operation);
    bool GetHasSubItems(int at) const { return GetCondition(at).GetHasSubItems(); }
    ResultCode SetHasSubItems(int at, bool has);
    bool GetIncludeInactive(int at) const { return GetCondition(at).GetIncludeInactive(); }
    ResultCode SetIncludeInactive(int at, bool includes);
    int GetEntityCount(int at) const { return GetCondition(at).GetEntityCount(); }
    int GetEntityId(int at, int value) const;
    ResultCode SetEntityId(int at, int value, int id);
    const char* GetEntityValue(int at, int value) const;
    ResultCode SetEntityValue(int at, int value, const char* text);
    // The largest id among the condition's values, and at least 0.
    int GetEntityHighestRecNum(int at) const;

    int GetPerItemCount() const { return GetRecord().perItems.GetPerItemsCount(); }
    int GetPerItemRecNum(int index) const;
    ResultCode SetPerItemRecNum(int index, int item);
    BalType GetPerItemCustomPrice(int index) const;
    ResultCode SetPerItemCustomPrice(int index, const BalType& price);

    // Before the two become one: where the rule names both, it keeps only the survivor.
    ResultCode DropMerged(const CAbstractEdListElement& merged,
                          const CAbstractEdListElement& survivor);

    // For the columns of the list.
    virtual Util::TString GetValueStr() const { return FormatValueStr(GetType(), GetPRValue()); }
    static Util::TString FormatValueStr(PriceRuleTypeType type, BalType value);
    virtual Util::TString GetCalcMethodStr() const;
    virtual Util::TString GetRoundingMethodStr() const;
    static Util::TString FormatRoundingMethod(OvEnumerations::RoundingMethodType method);
    virtual Util::TString GetRoundToAmtStr() const;
    virtual Util::TString GetFromDateStr() const;
    virtual Util::TString GetToDateStr() const;

    bool IsOkDuplicate() override { return true; }
    bool InUse(unsigned char) override { return false; }
    ResultCode Validate(FormWinTag* form, void* editState) override;
    void WriteExtraData() override;
    void DumpData(const char*) override {}
    // An empty one when it can't be read.
    const Record& GetRecord() const;

    // For the editor, whose state is a PriceRuleEdit. `source` is another rule, or 0.
    void* InitEditState(std::int64_t source) override;
    void ReinitEditState(void* editState, std::int64_t source) override;
    void DestroyEditState(void* editState) override;
    bool IsEditDataDirty(void* editState) override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    // Takes the handler over.
    void SetPrefHandler(HandlePrefChange* prefHandler);
    void RemovePrefHandler() { m_prefHandler.owned.reset(); }
    // Tells the person why not.
    bool AcquireWriteLockforButtons(FormWinTag* form);
    ResultCode FormButtonClick(FormWinTag* form, short object, short tab) override;
    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    // Fits the rounding field to a choice. That of a new custom rounding first asks for it.
    static void ShowHideRounding(FormWinTag* form, PriceRuleEdit* state,
                                 OvEnumerations::PriceRoundChoiceType choice);
    // Such as "to nearest 0.50 minus 0.01".
    static Util::TString GetUserRoundingString(const PriceRuleEdit* state);
    void FinishSeparateEdit(FormWinTag* form, bool, void* editState) override;
    // Finishing again writes all anew.
    void UndoFinish() override {}
    ResultCode DuplicateFinish(const CAbstractEdListElement& source) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;

  private:
    static const RoundingRules rounding;

    static ResultCode CheckCalcMethod(CalcMethodType method);
    static ResultCode CheckValue(const BalType& value) {
        return LowersTooMuch(value) ? PriceRuleResult::lowersTooMuch : Result::ok;
    }
    ResultCode CheckFromDate(DateType32 date) const;
    ResultCode CheckToDate(DateType32 date) const;

    const CEntitiesMgr& GetCondition(int at) const;
    ResultCode EditWithoutLock(const std::function<void(Record&)>& edit);

    // It belongs to the rule in the form, not to copies of that.
    struct PrefHandler {
        PrefHandler() = default;
        PrefHandler(const PrefHandler&) {}
        PrefHandler& operator=(const PrefHandler&) { return *this; }

        std::shared_ptr<HandlePrefChange> owned;
    } m_prefHandler;
};

#undef RULE_FIELD
#undef RULE_FIELD_WITHOUT_GETTER

using RefCountedPriceRuleType = RefCountedRecord<PriceRuleType>;

inline constexpr ListOrder PriceRuleCompare = CompareByName;
inline constexpr ListOrder PriceRuleNameCompare = CompareByName;
ListProcedure PriceRuleProc;

extern template class RefCountedRecord<PriceRuleType>;
extern template class ListElement<CPriceRule, PriceRuleType, PriceRuleRow, GetPriceRuleListPtr>;
