// The item form's field for the item's set of units. Where items have several units it offers the
// sets by their names; otherwise it offers the sets of one unit, as those units. It gives the
// chosen set to the item itself, after a question where the item's quantities would change their
// meaning.
#pragma once

#include "platform/choicebook/prefs.h"
#include "platform/formsmith/combo_box.h"
#include "platform/rollbook/notifications.h"

class CItem;

class UOMSetComboBox : public ComboBox,
                       public CNotify<CNotifyDataEdListElementForUI>,
                       public CNotify<CNotifyDataPrefsChanged> {
  public:
    UOMSetComboBox() = default;
    // The item outlives the combo box.
    explicit UOMSetComboBox(CItem* item) { UOMSetComboBox::SetItem(item); }

    static void SetupUnitCombo(FormObjTag* object, CItem* item);
    virtual void SetItem(CItem* item);

    long OnSearch(const Util::TString& text, SearchModeType mode) override;
    bool OnAddNewItem(char* text) override;
    bool OnSetCurrentSelectionId(long id) override;
    void OnGetNthItemDisplayText(int row, Util::TString& text) override;
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;
    void OnNotify(const CNotifyDataPrefsChanged* change) override;

  private:
    void GenerateUnitList();
    bool HasItem() const;
    bool ConfirmChange(int from, int to) const;
    bool ClearSet(int current);
    bool GiveSetToItem(int set);

    CItem* m_pItem = nullptr;
    bool m_isAdvanced = false;  // when the rows were made
};
