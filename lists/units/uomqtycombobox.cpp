/*
 * Lets one field take a quantity and a unit together. Typed text goes through OnHandleText, which
 * stores the number in m_typedQuantity and writes it into the rows. Choosing a unit ends in
 * OnSetCurrentSelectionId, which tests that quantity with the unit before it gives the unit to the
 * line. UpdateUnitList reads the line's unit again and rebuilds the rows. m_abbreviations runs
 * parallel to those rows, so both have to be filled together.
 */
#include "lists/units/uomqtycombobox.h"

#include <algorithm>
#include <string_view>

#include "lists/units/unit_texts.h"
#include "platform/basekit/bal_math.h"
#include "platform/entryline/item_target.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/toolbench/currency_format.h"

using Util::TString;
using Util::Ops::Verify;

namespace {

constexpr char qtyComboCheck[] = "pUOMQtyCombo!=NULL";

bool IsQuantityText(const std::string& text) {
    BalType read;
    return ReadField(text, quantityFormat, read);
}

}  // namespace

void UOMQtyComboBox::SetupTxnUnitCombo(FormObjTag* object, CItemTarget* line) {
    if (!Verify(object, "hFormObj!=NULL") || !Verify(line, "pItemTarget!=NULL")) return;
    if (auto* combo = FindUnitCombo<UOMQtyComboBox>(object, qtyComboCheck)) {
        combo->SetItemTarget(line);
        // OnHandleText tests these bits for negatedFormat to give a typed number its sign.
        combo->m_fieldFormat = object->GetFormat();
    }
}

void UOMQtyComboBox::UpdateTxnUnitCombo(FormObjTag* object) {
    if (!Verify(object, "hFormObj!=NULL")) return;
    if (auto* combo = FindUnitCombo<UOMQtyComboBox>(object, qtyComboCheck)) combo->UpdateUnitList();
}

bool UOMQtyComboBox::IsSpecialCase() const {
    const CUnit set = GetItemSet();
    return set.IsNotValid() || IsOutsideOf(set);
}

void UOMQtyComboBox::UpdateUnitList() {
    if (!Verify(m_pItemTarget, "m_pItemTarget!=NULL")) return;
    ReadLineUnit();
    // Choosing the unit from before has to change the line again.
    if (GetCurrentSelectionId() != m_lineUnit.GetRecNum()) {
        // Calls the base class directly, because the override here turns noSelection back into the
        // line's unit whenever that is valid.
        ComboBox::OnSetCurrentSelectionId(noSelection);
    }
    FillPickList();
}

void UOMQtyComboBox::FillPickList() {
    m_abbreviations.clear();
    Clear();
    if (!OffersUnits()) return;
    for (const int unit : GetItemSet().GetStoredUnits(withoutHidden)) {
        AddItem(unit, m_abbreviations.emplace_back(CUnit(unit, featurePlain).GetAbbv()).c_str());
    }
    // Who chooses a row takes its number.
    m_typedQuantity = m_pItemTarget->GetDisplayQty();
    // The rows show the number without its sign while m_typedQuantity keeps it: a line with -12
    // offers "12 dz".
    PrependQtyToDropdown(Money2Str(BalAbs(m_typedQuantity), quantityFormat));
}

bool UOMQtyComboBox::PrependQtyToDropdown(std::string quantity) {
    if (!OffersUnits() || m_abbreviations.empty()) return false;
    // The first blank has to be the one between number and unit, since OnHandleText and
    // OnGetValidationString split the text there.
    std::erase(quantity, ' ');
    for (int row = 0; row < std::ssize(m_abbreviations); ++row) {
        SetItemText(GetNthItemID(row), (quantity + " " + m_abbreviations[row]).c_str());
    }
    return true;
}

TString UOMQtyComboBox::OnHandleText(TString text, int caret) {
    const std::string typed = text.c_str();
    const std::size_t blank = typed.find(' ');
    const bool isWhole = IsQuantityText(typed), isAtEnd = caret >= std::ssize(typed);
    // In "12 dz" the blank is at 2, so a caret from 0 to 2 is in the number and one from 3 on is
    // in the unit. The comparison is made by std::cmp_less_equal because caret is signed and blank
    // is not.
    const bool isInNumber = blank != typed.npos && std::cmp_less_equal(caret, blank);
    const std::string number = isWhole ? typed : typed.substr(0, blank);
    if ((isWhole || isInNumber) && ReadField(number, quantityFormat, m_typedQuantity)) {
        // Only the stored value is negated; the rows still get the number as it was typed.
        if (m_fieldFormat & negatedFormat) m_typedQuantity = BalNegate(m_typedQuantity);
        // The quantity is already stored by now, so AllowsTypedQuantity has it even where no units
        // are offered.
        if (!OffersUnits()) return {};
        m_needsRefresh = PrependQtyToDropdown(number);
        return text;
    }

    // A letter right after the digits begins the unit, and a separator goes on with the number.
    constexpr std::string_view inNumbers = "0123456789.,";
    if (!OffersUnits() || !isAtEnd || blank != typed.npos || typed.size() < 2 ||
        inNumbers.find(typed.back()) != inNumbers.npos) {
        return {};
    }
    const std::string digits = typed.substr(0, typed.size() - 1);
    if (!IsQuantityText(digits)) return {};
    m_needsRefresh = true;
    // With "12d" and the caret at the end, the field's text becomes "12 d".
    return (digits + " " + typed.back()).c_str();
}

// Cuts the caller's text at the first blank and tells whether the unit after it differs from the
// line's. For a line in "dz", "12 ea" becomes "12" with true, and "12 dz" becomes "12" with false.
bool UOMQtyComboBox::OnGetValidationString(char* text) const {
    if (!Verify(text, "theStr") || !OffersUnits()) return false;
    char* blank = std::strchr(text, ' ');
    if (!blank) return false;
    *blank = 0;
    const bool wasOneBlank = blank == text && !blank[1];
    return !wasOneBlank && !IsSameUnitText(blank + 1, m_lineUnit.GetAbbv());
}

long UOMQtyComboBox::OnSearch(const TString& text, SearchModeType mode) {
    std::string sought = text.c_str();
    // A number alone is one of the unit that the line has.
    if (OffersUnits() && !sought.empty() && IsQuantityText(sought)) {
        std::erase(sought, ' ');
        // This is the form that PrependQtyToDropdown gives the rows, so "12" on a line in "dz" is
        // sought as "12 dz".
        sought = sought + " " + m_lineUnit.GetAbbv();
    }
    return PickListSearch(GetPickList(), sought.c_str(), mode);
}

// Converts the typed number to base units before AllowsQuantity judges it; building an assembly
// skips that test. It uses m_pItemTarget unchecked, so callers have to test the pointer first.
bool UOMQtyComboBox::AllowsTypedQuantity(long unit) const {
    if (m_pItemTarget->GetTransaction().GetTxnType() == TVIEW_BUILDASSEMBLY) return true;
    const CUnit chosen(unit > 0 ? static_cast<int>(unit) : 0, featurePlain);
    return AllowsQuantity(ConvertQtyFromRelatedUnitToBaseUnit(m_typedQuantity, chosen));
}

bool UOMQtyComboBox::OnSetCurrentSelectionId(long id) {
    // A field that is cleared leaves the line its unit, for the next number.
    if (id == noSelection && m_lineUnit.IsValid()) id = m_lineUnit.GetRecNum();
    // The quantity may be another one all the same.
    if (id == GetCurrentSelectionId()) {
        return !IsPreferenceOk() || !m_pItemTarget || AllowsTypedQuantity(id);
    }
    // All refusals come before SetLineUnit, so a rejected choice leaves the line's unit as it was.
    if (id == 0 || !m_pItemTarget || !AllowsTypedQuantity(id)) return false;
    SetLineUnit(id > 0 ? static_cast<int>(id) : 0);
    return ComboBox::OnSetCurrentSelectionId(id);
}

bool UOMQtyComboBox::OnAddNewItem(char* text) {
    if (!Verify(text, "pText!=NULL") || !IsPreferenceOk()) return true;
    char* blank = std::strchr(text, ' ');
    // A text without a unit, such as "12" or "12 ", adds nothing.
    if (!blank || !blank[1]) return true;
    char* unit = blank + 1;
    const CUnit set = GetItemSet();
    // Also where the rows offer none of them.
    if (std::ranges::any_of(set.GetStoredUnits(withoutHidden), [&](int known) {
            return IsSameUnitText(CUnit(known, featurePlain).GetAbbv(), unit);
        })) {
        return true;
    }
    // The new unit fills the rows anew.
    const BalType typed = m_typedQuantity;
    const int added = AddRelatedUnit(unit, set, m_lineUnit);
    // FillPickList overwrites m_typedQuantity with the line's own quantity, so the typed one is
    // put back before OnSetCurrentSelectionId tests it.
    m_typedQuantity = typed;
    if (added == 0) return false;
    const bool isTaken = OnSetCurrentSelectionId(added);
    UpdateUnitList();
    return isTaken;
}

void UOMQtyComboBox::OnNotify(const CNotifyDataEdListElementForUI* change) {
    if (!change || !m_pItemTarget) return;
    // The line's unit can belong to another set than the item's, so a change in either set counts.
    if (ChangesLineItem(*change) ||
        ChangesUnitsOf(*change, {m_lineUnit.GetParent().GetRecNum(), GetItemSet().GetRecNum()})) {
        UpdateUnitList();
    }
}
