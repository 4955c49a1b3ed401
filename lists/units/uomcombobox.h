// The field for the unit of an item in a table or a dialog. It offers the active units of the
// item's set.
#pragma once

#include "lists/items/el_citem.h"
#include "lists/units/unit_combo.h"

class UOMComboBox : public ComboBox, public CNotify<CNotifyDataEdListElementForUI> {
  public:
    explicit UOMComboBox(EAllowAddNewFunctionality allowsAddNew) : ComboBox(allowsAddNew) {}

    static void SetupUnitCombo(FormObjTag* object, const CItem& item, const CUnit& unit);
    void SetItem(const CItem& item);
    // The unit that the field has now, which may be of another set.
    void SetUnit(const CUnit& unit) { m_unit.SetRecNum(unit.GetRecNum()); }

    long OnSearch(const Util::TString& text, SearchModeType mode) override;
    bool OnAddNewItem(char* text) override;
    void OnGetNthItemDisplayText(int row, Util::TString& text) override;
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;

  private:
    void GenerateUnitList();

    CUnit m_unit;
    CItem m_item{0, featurePlain};
};
