// The control of one custom field on the form of a name or an item. For a pick list it offers the
// choices; for any other data type it is a plain field without a list or a button. It follows the
// field's definition while the form is open.
#pragma once

#include "lists/customfields/customfieldsdatatype.h"
#include "platform/formsmith/combo_box.h"
#include "platform/rollbook/custom_field_tables.h"

class CustomFieldComboBox : public ComboBox, public CNotify<CNotifyDataCustomFieldsChanged> {
  public:
    // In a view of the name list, or in CustomField::itemView, the index is a slot of that view. In
    // view 0 it is the number of a name's field. With `itemSlotCheck` it is the number of an item's
    // field, which counts only while items use it. `defer` leaves the binding to SetIndex.
    explicit CustomFieldComboBox(int index, short view = 0, bool defer = false,
                                 bool itemSlotCheck = false);

    void SetIndex(int index);
    // The same for the combo box in a row of a table, which also gets or loses its button.
    static void SetupCFCombo(FormObjTag* hFormObj, int index);

    // The number of the field that an index stands for, or -1; and that field's index among those
    // of names and items together.
    int GetIndexAdjustedForView(int index) const;
    int GetDictIndex(int field) const;
    static bool IsMultiPick(const CustomFieldsDataType& type);

    long OnSearch(const Util::TString& text, SearchModeType mode) override;
    bool IsButtonEnabled() override { return IsMultiPick(m_type); }
    bool IsPopupEnabled() override { return IsMultiPick(m_type); }
    void OnNotify(const CNotifyDataCustomFieldsChanged* change) override;

  private:
    bool IsOnItemForm() const { return m_view == CustomField::itemView; }
    void Init();
    void FillPickList();
    void ShowButtonIfNeeded(FormObjTag* object);

    int m_index;
    CustomFieldsDataType m_type;
    short m_view;
    bool m_itemSlotCheck;
};
