/*
 * Offers the sets of units in a field and writes the chosen one to an item. GenerateUnitList makes
 * the rows and notes in m_isAdvanced which kind they are, so that display, search and adding treat
 * them alike until a notification rebuilds them. A choice passes through OnSetCurrentSelectionId:
 * ConfirmChange may ask, GiveSetToItem stores the set, and only then does the base class select
 * the row. SetItem has to supply the item before a choice can be made.
 */
#include "lists/units/uomsetcombobox.h"

#include "lists/items/el_citem.h"
#include "lists/units/unit_combo.h"
#include "lists/units/unit_texts.h"
#include "platform/commandhub/one_time_messages.h"

using Util::TString;
using Util::Ops::Verify;

namespace {

CUnit BaseUnitOf(int set) { return CUnit(CUnit(set, featurePlain).GetBaseRecNum(), featurePlain); }

TString NameOfSimpleSet(int set) {
    return BaseUnitOf(set).AdornNameAndAbbreviation(CUnit::contextItemForm);
}

}  // namespace

void UOMSetComboBox::SetupUnitCombo(FormObjTag* object, CItem* item) {
    if (!Verify(object, "hFormObj != 0") || !Verify(item, "pItem != 0")) return;
    if (auto* combo = FindUnitCombo<UOMSetComboBox>(object)) combo->SetItem(item);
}

void UOMSetComboBox::SetItem(CItem* item) {
    m_pItem = item;
    if (!Verify(m_pItem, "m_pItem")) return;
    // The override would return false without selecting anything here, because the set is already
    // the item's own.
    ComboBox::OnSetCurrentSelectionId(m_pItem->GetUnitSet().GetRecNum());
    GenerateUnitList();
}

bool UOMSetComboBox::HasItem() const { return Verify(m_pItem, "m_pItem != 0"); }

void UOMSetComboBox::GenerateUnitList() {
    ResetComboBox();
    m_isAdvanced = CUnit::GetUOMFeatureType() == UOM_ADVANCED;
    const std::string marker = CUnit::GetSimpleSetPrefix();
    CUnit set;
    EdListViewIter sets(GetUnitListPtr(), CUnit::viewOfSets, withoutHidden, &set);
    for (bool more = sets.First(); more; more = sets.Next()) {
        if (m_isAdvanced) {
            // The iterator was given the address of set, so First and Next change which set this
            // reads.
            AddItem(set.GetRecNum(), set.GetName());
        } else if (Util::FindString(set.GetName(), marker.c_str()) != Util::notFound) {
            const TString text = NameOfSimpleSet(set.GetRecNum());
            // Sets whose base units read alike share one row, that of the first in the view. The
            // search has to be the base class's: the override also answers with the item's own set
            // when no row matches, which could keep that set out of the rows.
            if (ComboBox::OnSearch(text, searchExact) == noSelection)
                AddItem(set.GetRecNum(), text);
        }
    }
}

void UOMSetComboBox::OnGetNthItemDisplayText(int row, TString& text) {
    const int set = static_cast<int>(GetNthItemID(row));
    // Rows that stand for no set have no base unit to describe.
    if (set < 1) return ComboBox::OnGetNthItemDisplayText(row, text);
    const CUnit base = BaseUnitOf(set);
    if (m_isAdvanced) {
        text.Format("%s:%s", CUnit(set, featurePlain).GetName(), base.GetAbbv());
    } else {
        text.Format("%s\t%s", base.GetAbbv(), base.GetName());
    }
}

long UOMSetComboBox::OnSearch(const TString& text, SearchModeType mode) {
    if (!HasItem()) return noSelection;
    const std::string typed = text.c_str();
    // The display puts the base unit's abbreviation after a colon, so "Count:ea" is sought as
    // "Count". Without a colon, find gives npos and substr keeps the whole text.
    const long found =
        ComboBox::OnSearch(m_isAdvanced ? typed.substr(0, typed.find(':')).c_str() : text, mode);
    // The item's own set may be an inactive one. An empty text clears the field.
    const bool isOwn = !text.IsEmpty() && IsSameUnitText(text, m_pItem->GetUnitSetString());
    return found == noSelection && isOwn ? m_pItem->GetUnitSet().GetRecNum() : found;
}

bool UOMSetComboBox::OnSetCurrentSelectionId(long id) {
    if (id == 0 || !HasItem()) return false;
    const int current = m_pItem->GetUnitSet().GetRecNum(), chosen = static_cast<int>(id);
    if (chosen == current) return false;
    // Clearing is handled before the test for the feature, so it also works when units are not
    // available.
    if (id == noSelection) return ClearSet(current);
    // Each step runs only if those before it succeeded: a refused question leaves the item alone,
    // and a set that the item rejects is not selected.
    return CUnit::IsUOMFeatureAvailable() && ConfirmChange(current, chosen) &&
           GiveSetToItem(chosen) && ComboBox::OnSetCurrentSelectionId(id);
}

bool UOMSetComboBox::ConfirmChange(int from, int to) const {
    constexpr int otherUnit = 2295, otherBaseUnit = 2296;
    // An item without a set, or one that is still new, is changed without a question.
    if (from == 0 || m_pItem->IsNew()) return true;
    const bool isSimple = CUnit::GetUOMFeatureType() == UOM_SIMPLE;
    const auto describeBase = [](int set) {
        return BaseUnitOf(set).AdornNameAndAbbreviation(CUnit::contextComparison);
    };
    // With the same base unit in both sets the item's quantities keep their meaning, so going from
    // one set based on "ea" to another needs no question.
    if (!isSimple && IsSameUnitText(describeBase(from), describeBase(to))) return true;
    return OneTimeMessage(nullptr, isSimple ? otherUnit : otherBaseUnit, nullptr, nullptr) == 1;
}

bool UOMSetComboBox::ClearSet(int current) {
    constexpr int removeSet = 252, titleOfUnit = 257, titleOfSet = 261;
    const int title = CUnit::GetUOMFeatureType() == UOM_SIMPLE ? titleOfUnit : titleOfSet;
    // The test for a new item comes first, so the question appears only for an existing one.
    const bool clears =
        m_pItem->IsNew() || OVConfirmMsgO(Text(Strings::formQuestions, title).c_str(),
                                          Text(Strings::formQuestions, removeSet).c_str());
    return GiveSetToItem(clears ? 0 : current) && ComboBox::OnSetCurrentSelectionId(noSelection);
}

// Set 0 means none, which is how ClearSet takes the set away. A failure is reported here, so
// callers only need to stop when they get false.
bool UOMSetComboBox::GiveSetToItem(int set) {
    const ResultCode result = m_pItem->SetUnitSet(CUnit(set, featurePlain), CBFunctor0());
    if (Result::Failed(result)) EdListHandleReturn(result, m_pItem, nullptr);
    return !Result::Failed(result);
}

bool UOMSetComboBox::OnAddNewItem(char* text) {
    if (!HasItem()) return false;
    const CUnit current(m_pItem->GetUnitSet().GetRecNum(), featurePlain);
    const int added = AddFromUnitField(text, CUnit(), current);
    if (added == 0) return false;
    if (m_isAdvanced) {
        // The caller's buffer is also an output: it receives the stored name in place of what was
        // typed.
        CUnit(added, featurePlain).GetQualifiedName(text);
    } else {
        std::strcpy(text, TString(NameOfSimpleSet(added).c_str(), CUnit::longestName).c_str());
    }
    // Goes through the override, so a set that was just added is confirmed and given to the item
    // like any other.
    return OnSetCurrentSelectionId(added);
}

void UOMSetComboBox::OnNotify(const CNotifyDataEdListElementForUI* change) {
    if (!Verify(change, "pNotify") || change->m_list != GetUnitListPtr()) return;
    if (change->m_kind != elementChanged && change->m_kind != elementRemoved) return;
    // A rollback may have taken back a set that has a row by now.
    if (!change->m_element || change->m_element->GetSubLevel() == 0) GenerateUnitList();
}

void UOMSetComboBox::OnNotify(const CNotifyDataPrefsChanged* change) {
    if (!Verify(change, "pNotifyData") || !change->m_hOldPrefs || !change->m_hNewPrefs) return;
    // m_isAdvanced is set only while rows are made, so a change of the feature has to rebuild
    // them; other changes of preferences leave them alone.
    if (change->m_hOldPrefs->GetUoMFeature() != change->m_hNewPrefs->GetUoMFeature()) {
        GenerateUnitList();
    }
}
