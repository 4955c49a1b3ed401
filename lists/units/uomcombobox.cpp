/*
 * Fills a combo box with the active units of an item's set and turns typed text into a unit. Each
 * unit's record number is the ID of its row, which display and search use to look the unit up.
 * SetItem and OnNotify both rebuild the rows through GenerateUnitList.
 */
#include "lists/units/uomcombobox.h"
#include "lists/units/unit_texts.h"

void UOMComboBox::SetupUnitCombo(FormObjTag* object, const CItem& item, const CUnit& unit) {
    if (!Util::Ops::Verify(object, "hFormObj != 0")) return;
    if (auto* combo = FindUnitCombo<UOMComboBox>(object)) {
        combo->SetUnit(unit);
        combo->SetItem(item);
    }
}

void UOMComboBox::SetItem(const CItem& item) {
    m_item.SetRecNum(item.GetRecNum());
    GenerateUnitList();
}

void UOMComboBox::GenerateUnitList() {
    // Resetting comes before the check, so an item that isn't valid doesn't keep the previous
    // item's rows.
    ResetComboBox();
    if (m_item.IsNotValid()) return;
    for (const int unit : m_item.GetUnitSet().GetStoredUnits(withoutHidden)) {
        AddItem(unit, CUnit(unit, featurePlain).GetAbbv());
    }
}

void UOMComboBox::OnGetNthItemDisplayText(int row, Util::TString& text) {
    const int id = static_cast<int>(GetNthItemID(row));
    // IDs below 1 are no record numbers of units, so the base class supplies their text.
    if (id < 1) return ComboBox::OnGetNthItemDisplayText(row, text);
    const CUnit unit(id, featurePlain);
    text.Format("%s\t%s", unit.GetAbbv(), unit.GetName());
}

long UOMComboBox::OnSearch(const Util::TString& text, SearchModeType mode) {
    // The base class searches first; only if it finds nothing are full names compared, and last
    // the bracketed text of the field's own unit.
    const long found = ComboBox::OnSearch(text, mode);
    if (found != noSelection) return found;
    // The rows show the names too.
    for (int row = 0; row < GetItemCount(); ++row) {
        const long id = GetNthItemID(row);
        if (id > 0 && IsSameUnitText(text.c_str(), CUnit(id, featurePlain).GetName())) return id;
    }
    // A unit that is hidden or from another set has no row, yet its bracketed text must still lead
    // back to it.
    const bool isForeign = m_unit.GetParent() != m_item.GetUnitSet() || m_unit.GetIsHidden();
    return isForeign && IsBracketedUnit(text, m_unit) ? m_unit.GetRecNum() : noSelection;
}

bool UOMComboBox::OnAddNewItem(char* text) {
    if (!AllowsAddNew()) {
        *text = 0;
        return false;
    }
    const CUnit set(m_item.GetUnitSet().GetRecNum(), featurePlain);
    const int added = AddRelatedUnit(text, set, m_unit);
    // Adding counts as done only if the new unit could be selected as well.
    return added != 0 && OnSetCurrentSelectionId(added);
}

void UOMComboBox::OnNotify(const CNotifyDataEdListElementForUI* change) {
    if (!Util::Ops::Verify(change, "pNotify") || m_item.IsNotValid()) return;
    // The item may have been given another set, or units may have changed in its set or in that of
    // the field's present unit.
    if (ChangesItem(*change, m_item.GetRecNum()) ||
        ChangesUnitsOf(*change,
                       {m_unit.GetParent().GetRecNum(), m_item.GetUnitSet().GetRecNum()})) {
        GenerateUnitList();
    }
}
