// The field for the quantity of a transaction's line, into which a unit can be typed after the
// number: "12 dz". Its rows are that number with each unit of the item's set. Where items have one
// unit, or the line has no active unit of that set, it is a plain field for a quantity.
#pragma once

#include "lists/units/unit_combo.h"

class UOMQtyComboBox : public UnitLineComboBox {
  public:
    // Among the format bits of the field: the line keeps the negative of what is typed.
    static constexpr int negatedFormat = 4;

    static void SetupTxnUnitCombo(FormObjTag* object, CItemTarget* line);
    static void UpdateTxnUnitCombo(FormObjTag* object);

    long OnSearch(const Util::TString& text, SearchModeType mode) override;
    bool OnAddNewItem(char* text) override;
    bool OnSetCurrentSelectionId(long id) override;
    Util::TString OnHandleText(Util::TString text, int caret) override;
    bool OnGetValidationString(char* text) const override;
    bool OnNeedsRefresh() override { return std::exchange(m_needsRefresh, false); }
    long OnGetFormatInfo() override { return quantityFormat; }
    bool OnWantsButton() override { return false; }
    bool OnIsQuantity() override { return true; }
    bool OnWantsKeyDrop() override { return false; }
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;

  private:
    void UpdateUnitList() override;
    void FillPickList();
    // Whether there were rows to change.
    bool PrependQtyToDropdown(std::string quantity);
    bool IsSpecialCase() const;
    static bool IsPreferenceOk() { return CUnit::GetUOMFeatureType() == UOM_ADVANCED; }
    bool OffersUnits() const { return IsPreferenceOk() && !IsSpecialCase(); }
    bool AllowsTypedQuantity(long unit) const;

    bool m_needsRefresh = false;
    BalType m_typedQuantity;
    int m_fieldFormat = 0;
    std::vector<std::string> m_abbreviations;  // of the rows
};
