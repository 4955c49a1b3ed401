// What the combo boxes of units do alike: being found in a form, adding a unit that was typed, and
// following the line of a transaction.
#pragma once

#include "lists/units/el_cunit.h"
#include "platform/formsmith/combo_box.h"

class CItemTarget;

// Null for an object that has no combo box; after a failed check for one that has another.
template <class Combo>
Combo* FindUnitCombo(const FormObjTag* object, const char* check = "pUOMCombo != 0") {
    ComboBox* attached = FormObjGetComboBox(object);
    auto* combo = dynamic_cast<Combo*>(attached);
    if (attached) Util::Ops::Verify(combo, check);
    return combo;
}

// Has a person add to the set a unit that starts with the typed text; without a valid set it is a
// set that is added. `chosen` is what the field has now. Answers the new record number, or 0.
int AddFromUnitField(const char* text, const CUnit& set, const CUnit& chosen);
// The same for a unit only, whose abbreviation takes the place of the text.
int AddRelatedUnit(char* text, const CUnit& set, const CUnit& chosen);

// Whether the text is the abbreviation in brackets, as a foreign unit is shown.
bool IsBracketedUnit(const Util::TString& text, const CUnit& unit);

// Whether units of one of these sets may be other ones now. Sets that aren't valid don't count.
bool ChangesUnitsOf(const CNotifyDataEdListElement& change, std::initializer_list<int> sets);
bool ChangesItem(const CNotifyDataEdListElement& change, int item);

// A combo box in a line of a transaction's form. It has to let go of the line before that ends.
class UnitLineComboBox : public ComboBox, public CNotify<CNotifyDataEdListElementForUI> {
  public:
    ~UnitLineComboBox() override { ClearTarget(); }

    void ClearTarget();
    // Somebody else has changed the unit of the line.
    virtual void HandleUnitChanged();

  protected:
    void SetItemTarget(CItemTarget* line);
    virtual void UpdateUnitList() = 0;

    bool HasLine() const { return Util::Ops::Verify(m_pItemTarget, "m_pItemTarget != 0"); }
    // The set of the line's item.
    CUnit GetItemSet() const;
    bool ChangesLineItem(const CNotifyDataEdListElement& change) const;
    // Whether the line has no active unit of that set.
    bool IsOutsideOf(const CUnit& set) const {
        return m_lineUnit.GetParent() != set || m_lineUnit.GetIsHidden();
    }
    void ReadLineUnit();
    void SetLineUnit(int recNum);
    // Whether the transaction lets the line have so many base units. It says why not.
    bool AllowsQuantity(const BalType& quantity) const;

    CItemTarget* m_pItemTarget = nullptr;
    CUnit m_lineUnit;

  private:
    CBFunctor0 GetUnitListener() { return {this, &UnitLineComboBox::HandleUnitChanged}; }
};
