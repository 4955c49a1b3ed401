// The field for the unit of a transaction's line. It offers each other unit of the item's set
// twice: under its record number to convert the quantity, so that as many base units stay, and
// under the negative of that to keep the number that is shown.
#pragma once

#include <limits>

#include "lists/units/unit_combo.h"

class UOMTxnComboBox : public UnitLineComboBox {
  public:
    // The last row of a line whose unit is no active one of the item's set. It opens the help.
    static constexpr long foreignRow = std::numeric_limits<std::int32_t>::max();

    static void SetupTxnUnitCombo(FormObjTag* object, CItemTarget* line);
    static void UpdateTxnUnitCombo(FormObjTag* object);

    bool OnSelListElementChosen(int row, FormObjTag* object) override;
    long OnSearch(const Util::TString& text, SearchModeType mode) override;
    bool OnAddNewItem(char* text) override;
    bool OnSetCurrentSelectionId(long id) override;
    void OnGetNthItemDisplayText(int row, Util::TString& text) override;
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;

  private:
    void UpdateUnitList() override;
    void GenerateUnitList();
    void RegeneratePickList();
    std::string DescribeChange(long id, std::string abbreviation) const;

    CUnit m_baseUnit;
    bool m_isForeign = false;
    std::vector<int> m_units;  // the active ones of the item's set
};
