// The edit form of a billing rate level, and what it holds until the level is saved.
#pragma once

#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/level_edit_state.h"

namespace BillingRateLevelForm {
enum : short {
    nameField = 2055,
    inactiveBox,
    fixedButton,
    perItemButton,
    itemTable,
    selectAllBox,
    adjustButton,
    rateField,
    rateLabel,
    rateUnit,
    typeLabel,
    fixedTitle,
    perItemTitle,
};
// Of the dialog that adjusts the selected rates.
enum : short { directionField = 103, percentField = 104, markupField = 105 };
}  // namespace BillingRateLevelForm

class BillingRateLevelEditState final : public LevelEditState {
  public:
    explicit BillingRateLevelEditState(const CBillingRateLevel& level);
    static BillingRateLevelEditState* Of(const FormWinTag* form) {
        return From(LevelEditState::Of(form));
    }
    static BillingRateLevelEditState* From(void* editState) {
        return static_cast<BillingRateLevelEditState*>(static_cast<LevelEditState*>(editState));
    }

    OvEnumerations::BillingRateLevelTypeType type = OvEnumerations::BILLINGRATELEVEL_TYPE_FIXED;
    BalType rate = noPrice;
    CBillingRateLevel::BillingRateMarkupType markupType = CBillingRateLevel::fromStandardRate;

    void LoadFromElement(const CAbstractEdListElement& element, bool fromDuplicate) override;
    bool IsPerItem() const { return type == CBillingRateLevel::perItem; }
    short GetLayoutId() const { return (m_isNew ? 2053 : 2051) + IsPerItem(); }
    bool IsDirty() const override;

    std::vector<FormBinding> GetBindings() override;
    void UpdatePriceControlsState(FormWinTag* form) override;
    // Lets a person say by how much. False when they think better of it.
    bool AskForAdjustment(FormWinTag* form);

  private:
    OvEnumerations::BillingRateLevelTypeType m_startingType = type;
    BalType m_startingRate = noPrice;
    bool m_isNew = true;
};
