/*
 * Fills the unit field of a line and carries out what is chosen in it. UpdateUnitList reads the
 * line's unit and the base unit, GenerateUnitList derives m_isForeign and m_units from them, and
 * RegeneratePickList makes the rows from all four, so the steps depend on that order. The sign of
 * a row's id then says what a choice does: DescribeChange words it and OnSetCurrentSelectionId
 * performs it, so both have to read the sign alike.
 */
#include "lists/units/uomtxncombobox.h"

#include "lists/units/unit_texts.h"
#include "platform/basekit/bal_math.h"
#include "platform/commandhub/command.h"
#include "platform/entryline/item_target.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/toolbench/currency_format.h"

using Util::TString;
using Util::Ops::Verify;

namespace {

namespace UnitRowText {
constexpr int list = 14545;
// The values run from 1 to 6 and pick texts from the list by position, so their order has to
// follow that list.
enum { convert = 1, keepNumber, foreign, withRatio, baseUnit, withoutSet };
}  // namespace UnitRowText

}  // namespace

void UOMTxnComboBox::SetupTxnUnitCombo(FormObjTag* object, CItemTarget* line) {
    if (!Verify(object, "hFormObj != 0") || !Verify(line, "pItemTarget != 0")) return;
    if (auto* combo = FindUnitCombo<UOMTxnComboBox>(object)) combo->SetItemTarget(line);
}

void UOMTxnComboBox::UpdateTxnUnitCombo(FormObjTag* object) {
    if (!Verify(object, "hFormObj != 0")) return;
    if (auto* combo = FindUnitCombo<UOMTxnComboBox>(object)) combo->UpdateUnitList();
}

void UOMTxnComboBox::UpdateUnitList() {
    if (!HasLine()) return;
    ReadLineUnit();
    m_baseUnit.SetRecNum(GetItemSet().GetBaseRecNum());
    GenerateUnitList();
}

void UOMTxnComboBox::GenerateUnitList() {
    if (!HasLine()) return;
    const CUnit set = GetItemSet();
    // A line without a unit is not foreign; it counts in the base unit.
    m_isForeign = m_lineUnit.IsValid() && IsOutsideOf(set);
    m_units = set.GetStoredUnits(withoutHidden);
    if (m_pItemTarget->GetItem().IsValid()) {
        RegeneratePickList();
    } else {
        // The units of the line before are none of this one.
        SetAllowAddNew(refuseAddNew);
        ResetComboBox();
    }
}

void UOMTxnComboBox::RegeneratePickList() {
    const auto addSeparator = [&] { AddItem(noSelection, PickListTag::separator); };
    // OnAddNewItem takes the set from the base unit's parent, so without a base unit there is
    // nothing to add to. OnGetNthItemDisplayText also reads this setting to recognize a line
    // without a set.
    SetAllowAddNew(m_baseUnit.IsValid() ? allowAddNew : refuseAddNew);
    ResetComboBox();
    // The override would write to the line and call GenerateUnitList, which leads back here.
    ComboBox::OnSetCurrentSelectionId(m_lineUnit.GetRecNum());
    // This lone blank row is row 0, for which OnGetNthItemDisplayText supplies the text.
    if (m_baseUnit.IsNotValid()) return AddItem(noSelection, "");

    // A line without a unit counts in the base unit.
    const CUnit& current = m_lineUnit.IsValid() ? m_lineUnit : m_baseUnit;
    if (m_lineUnit.IsNotValid()) {
        AddItem(m_baseUnit.GetRecNum(), m_baseUnit.GetAbbv());
        addSeparator();
    }
    std::vector<int> others = m_units;
    // With units 3, 5 and 7 and 5 as the current one, the rows are 3 and 7, a separator, then -3
    // and -7. A foreign unit is not among them, so nothing is erased for it.
    std::erase(others, current.GetRecNum());
    for (const int unit : others) AddItem(unit, CUnit(unit, featurePlain).GetAbbv());
    if (!others.empty()) addSeparator();
    // The text is taken from the row with the positive id, so those rows have to be added first.
    for (const int unit : others) AddItem(-unit, GetItemText(unit));
    if (!m_isForeign) return;
    if (!others.empty()) addSeparator();
    AddItem(foreignRow, m_pItemTarget->GetUnitText());
}

void UOMTxnComboBox::OnGetNthItemDisplayText(int row, TString& text) {
    const long id = GetNthItemID(row);
    if (id == foreignRow && m_isForeign) {
        text = Text(UnitRowText::list, UnitRowText::foreign).c_str();
    } else if (id == noSelection && row == 0 && !AllowsAddNew() && m_pItemTarget) {
        text =
            Text(UnitRowText::list, UnitRowText::withoutSet, m_pItemTarget->GetUnitText().c_str())
                .c_str();
    } else if (id == noSelection || id == addNewId || id == foreignRow) {
        // These ids are no units; DescribeChange would take their absolute value for a record
        // number.
        ComboBox::OnGetNthItemDisplayText(row, text);
    } else if (HasLine()) {
        OnGetNthItemText(row, text);
        text = DescribeChange(id, text.c_str()).c_str();
    }
}

// Words a row as the present number and unit followed by the new ones. Take 24 base units on a
// line whose unit holds 12, and a row for a unit of 6: a positive id shows 2 becoming 4, a
// negative id shows 2 staying 2.
std::string UOMTxnComboBox::DescribeChange(long id, std::string abbreviation) const {
    const CUnit unit(static_cast<int>(std::abs(id)), featurePlain);
    const auto numberIn = [&](const CUnit& shown) {
        return Money2Str(
            ConvertQtyFromBaseUnitToRelatedUnit(BalAbs(m_pItemTarget->GetQty()), shown));
    };
    const std::string number = numberIn(m_lineUnit);
    if (id == m_baseUnit.GetRecNum() && m_lineUnit.IsNotValid()) {
        return Text(UnitRowText::list, UnitRowText::baseUnit, number, number, abbreviation);
    }
    std::string present = m_lineUnit.GetAbbv();
    if (m_isForeign) {
        // Units of two sets may be called alike.
        const auto withRatio = [](const std::string& text, const CUnit& of) {
            return Text(UnitRowText::list, UnitRowText::withRatio, text, Money2Str(of.GetRatio()));
        };
        // The new unit gets its ratio only when both abbreviations match, while a foreign present
        // unit shows its ratio in either case.
        if (IsSameUnitText(abbreviation.c_str(), present.c_str())) {
            abbreviation = withRatio(abbreviation, unit);
        }
        present = withRatio(present, m_lineUnit);
    }
    return Text(UnitRowText::list, id > 0 ? UnitRowText::convert : UnitRowText::keepNumber, number,
                present, id > 0 ? numberIn(unit) : number, abbreviation);
}

bool UOMTxnComboBox::OnSelListElementChosen(int row, FormObjTag* object) {
    const long id = GetNthItemID(row);
    // Has to come before the test of the sign, because the id of this row is positive and would
    // count as a unit.
    if (id == foreignRow) {
        OVCommands
            .Execute("ovw:ovhelp?action=show&hapid=HAP_INVTRY_CONVERT_UOM&scope=topic&mode=default")
            .LogFailure();
        return true;
    }
    if (id >= 0) return false;
    // The form hears of a change only when the choice was accepted.
    if (OnSetCurrentSelectionId(id) && object) FormObjDataChanged(object);
    return true;
}

bool UOMTxnComboBox::OnSetCurrentSelectionId(long id) {
    if (id == 0 || id == GetCurrentSelectionId()) return true;
    if (!HasLine()) return ComboBox::OnSetCurrentSelectionId(id);
    if (id < noSelection) {
        const CUnit unit(static_cast<int>(-id), featurePlain);
        // Scaling needs the old unit, so it comes before SetLineUnit. Going from a unit of 12 to
        // one of 6, 24 base units become 12, and the line still shows 2.
        const BalType scaled =
            ScaleQtyBetweenRelatedUnits(m_pItemTarget->GetQty(), m_lineUnit, unit);
        // Nothing has been written yet, so a refused quantity leaves the line with its old unit
        // and number.
        if (!AllowsQuantity(scaled)) return false;
        SetLineUnit(unit.GetRecNum());
        m_pItemTarget->SetQty(scaled, CBFunctor0());
    } else {
        // Only the unit changes here; the quantity in base units stays, so the number shown is
        // converted.
        SetLineUnit(id == noSelection ? 0 : static_cast<int>(id));
    }
    // The line's unit may no longer be a foreign one.
    GenerateUnitList();
    // Follows the rebuild because RegeneratePickList selects the line's unit itself, which would
    // replace a negative id.
    return ComboBox::OnSetCurrentSelectionId(id);
}

long UOMTxnComboBox::OnSearch(const TString& text, SearchModeType mode) {
    const long found = ComboBox::OnSearch(text, mode);
    // Typing must not select the row that opens the help, so its text stands for the line's
    // present unit.
    if (found == foreignRow) return m_lineUnit.GetRecNum();
    if (found != noSelection) return found;
    if (m_lineUnit.IsValid() && IsSameUnitText(text, m_lineUnit.GetAbbv())) {
        // The selection may still be the negative id of an earlier choice; returning it as it is
        // lets OnSetCurrentSelectionId stop at once.
        return GetCurrentSelectionId();
    }
    const bool isMarked = m_isForeign && *text.c_str() == '[' && IsBracketedUnit(text, m_lineUnit);
    return isMarked ? m_lineUnit.GetRecNum() : noSelection;
}

bool UOMTxnComboBox::OnAddNewItem(char* text) {
    const CUnit set(m_baseUnit.GetParent().GetRecNum(), featurePlain);
    const int added = AddRelatedUnit(text, set, m_lineUnit);
    // The new unit has a positive id, so the line's quantity in base units is kept.
    return added != 0 && OnSetCurrentSelectionId(added);
}

void UOMTxnComboBox::OnNotify(const CNotifyDataEdListElementForUI* change) {
    if (!change)
        return Util::Ops::Log(Util::Ops::warning, "Why is OnNotify getting a null parameter");
    if (!m_pItemTarget) return;
    // A change among the units needs only new rows, while a change of the line's item means
    // reading its unit and base unit again.
    if (ChangesUnitsOf(*change,
                       {m_baseUnit.GetParent().GetRecNum(), m_lineUnit.GetParent().GetRecNum()})) {
        GenerateUnitList();
    } else if (ChangesLineItem(*change)) {
        UpdateUnitList();
    }
}
