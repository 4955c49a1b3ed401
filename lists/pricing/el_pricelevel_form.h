// The edit form of a price level, and what it holds until the level is saved.
#pragma once

#include "lists/currency/el_ccurrency.h"
#include "lists/currency/home_currency.h"
#include "lists/pricing/bal_type_rounder.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/level_edit_state.h"

namespace PriceLevelForm {
// The values are set one by one and skip 113 and 115, so code can't run through the range as if
// every number had a name here.
enum : short {
    nameField = 100,
    typeField = 101,
    explanation = 102,
    fixedDirection = 103,
    fixedPercent = 104,
    adjustPercent = 105,
    inactiveBox = 106,
    itemTable = 107,
    adjustButton = 108,
    markAllBox = 109,
    adjustDirection = 110,
    willLabel = 111,
    byLabel = 112,
    markupField = 114,
    roundChoiceField = 116,
    methodField = 117,
    roundUpLabel = 118,
    roundingLabel = 119,
    roundToField = 120,
    plusButton = 121,
    minusButton = 122,
    offsetField = 123,
    roundToSymbol = 124,
    offsetSymbol = 125,
    adjustLabel = 126,
    thanLabel = 127,
    currencyLabel = 128,
    currencyField = 129,
};
}  // namespace PriceLevelForm

// CNotify is a private base, so outside code can't use the state as a listener for preference
// changes; they reach it through the private OnNotify.
class PriceLevelEditState final : public LevelEditState, CNotify<CNotifyDataPrefsChanged> {
  public:
    explicit PriceLevelEditState(const CPriceLevel& level);
    static PriceLevelEditState* Of(const FormWinTag* form) {
        return From(LevelEditState::Of(form));
    }
    // The pointer must have become a void* as a LevelEditState*. With two bases, the address of a
    // base can differ from that of the whole object, so the cast goes through that base first. The
    // step down is unchecked: the state must belong to a price level.
    static PriceLevelEditState* From(void* editState) {
        return static_cast<PriceLevelEditState*>(static_cast<LevelEditState*>(editState));
    }

    OvEnumerations::PriceLevelTypeType type = OvEnumerations::PRICELEVEL_FIXED;
    MarkupType markupType = MARKUP_STANDARD_PRICE;
    OvEnumerations::PriceRoundChoiceType roundChoice = OvEnumerations::ROUNDCHOICE_NONE;
    BalTypeRounder rounder;
    CCurrency currency;

    void LoadFromElement(const CAbstractEdListElement& element, bool fromDuplicate) override;
    bool IsPerItem() const { return type == CPriceLevel::perItem; }
    // Also when a person has emptied the field.
    int GetCurrencyId() const override { return OrHomeCurrency(currency.GetRecNum()); }
    short GetLayoutId() const { return IsPerItem() ? 2002 : 2001; }
    // Goes by what the rounder holds now and not by the member roundChoice, which can differ until
    // it is assigned. The leading :: is needed because this method hides the free function of the
    // same name.
    OvEnumerations::PriceRoundChoiceType FindRoundChoice() const {
        return ::FindRoundChoice(rounder);
    }
    ResultCode ApplyRoundChoice(OvEnumerations::PriceRoundChoiceType choice);
    bool IsRoundingOffsetValid() const;
    bool IsDirty() const override;
    // Whether items are marked, and Adjust would do something else to them than it did last.
    bool HasUnappliedAdjustment() const;
    void RememberAppliedAdjustment();

    std::vector<FormBinding> GetBindings() override;
    void UpdatePriceControlsState(FormWinTag* form) override;
    void UpdatePriceColumnTitles();

  private:
    void OnNotify(const CNotifyDataPrefsChanged* change) override;

    BalType m_storedValue;
    BalTypeRounder m_storedRounder;
    int m_storedCurrency = 0;
    FormCurrencyFollower m_currencyFollower;
    // Until an adjustment is remembered, these hold 0 % on the standard price and a default
    // rounder.
    BalType m_appliedPercent = BalType_ZERO_PCT;
    MarkupType m_appliedMarkupType = MARKUP_STANDARD_PRICE;
    BalTypeRounder m_appliedRounder;
};
