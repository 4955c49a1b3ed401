/*
 * Does the work the unit combo boxes share: adding a unit from typed text, judging whether a
 * change in a list concerns a field, and following a transaction line. SetItemTarget registers the
 * combo as listener with the line and calls UpdateUnitList, which derived classes supply.
 * HandleUnitChanged calls that again when the line reports another unit. ReadLineUnit, SetLineUnit
 * and AllowsQuantity use m_pItemTarget unchecked, so a line has to be set before them.
 */
#include "lists/units/unit_combo.h"

#include <algorithm>

#include "lists/items/el_citem.h"
#include "lists/units/unit_texts.h"
#include "platform/voucherforms/transaction_results.h"

int AddFromUnitField(const char* text, const CUnit& set, const CUnit& chosen) {
    CUnit added(newRecNum, featurePlain);
    if (set.IsValid()) added.SetParent(set);
    added.ClearNeedsToBeWritten();
    EdListAddNewMiscData context(&chosen);
    const short view = set.IsValid() ? 1 : 0;
    FormWinTag* front = FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
    // Who has chosen to add one needn't be asked.
    const long isAdded =
        *text ? EdListMaybeAddNewItem(&added, added.GetList(), view, 0, front, text, &set, &context)
              : EdListSetupItem(&added, added.GetList(), view, front, text, &set, &context);
    // Both an answer of 1 and a record that is no longer new are required; otherwise the caller
    // gets 0.
    return isAdded == 1 && added.IsNotNew() ? added.GetRecNum() : 0;
}

int AddRelatedUnit(char* text, const CUnit& set, const CUnit& chosen) {
    const int added = set.IsValid() ? AddFromUnitField(text, set, chosen) : 0;
    // The abbreviation is written into the caller's buffer, which must have room for it. If
    // nothing was added, the text stays as typed.
    if (added != 0) CUnit(added, featurePlain).GetAbbv(text);
    return added;
}

bool IsBracketedUnit(const Util::TString& text, const CUnit& unit) {
    // One character is dropped at each end, so "[ft]" is compared as "ft". The length check leaves
    // at least one character between them.
    return text.GetLength() > 2 &&
           IsSameUnitText(text.Mid(1, text.GetLength() - 2), unit.GetAbbv());
}

bool ChangesUnitsOf(const CNotifyDataEdListElement& change, std::initializer_list<int> sets) {
    if (change.m_list != GetUnitListPtr()) return false;
    if (change.m_kind != elementChanged && change.m_kind != elementRemoved) return false;
    // After a rollback nobody knows what is different.
    if (!change.m_element) return true;
    const int set = static_cast<const CUnit*>(change.m_element)->GetParent().GetRecNum();
    // A unit without a parent gives 0, and so may a set in the list that isn't valid; without the
    // first test those two would match.
    return set != 0 && std::ranges::count(sets, set) > 0;
}

bool ChangesItem(const CNotifyDataEdListElement& change, int item) {
    return change.m_list == GetItemListPtr() && change.m_kind == elementChanged &&
           change.m_element && change.m_element->GetRecNum() == item;
}

void UnitLineComboBox::ClearTarget() {
    // The pointer is null before the line is called, so a second ClearTarget, such as the
    // destructor's, does nothing.
    if (m_pItemTarget) std::exchange(m_pItemTarget, nullptr)->UnadviseUnit(GetUnitListener());
}

void UnitLineComboBox::SetItemTarget(CItemTarget* line) {
    // The old line has to drop the listener first, or it would go on calling this combo.
    ClearTarget();
    m_pItemTarget = line;
    line->AdviseUnit(GetUnitListener());
    UpdateUnitList();
}

void UnitLineComboBox::HandleUnitChanged() {
    if (HasLine()) UpdateUnitList();
}

CUnit UnitLineComboBox::GetItemSet() const {
    const int item = m_pItemTarget ? m_pItemTarget->GetItem().GetRecNum() : 0;
    // Without a line, or with an item number of 0 or less, this makes a unit with record number 0
    // and no item is read.
    return CUnit(item > 0 ? CItem(item, featurePlain).GetUnitSet().GetRecNum() : 0, featurePlain);
}

bool UnitLineComboBox::ChangesLineItem(const CNotifyDataEdListElement& change) const {
    return m_pItemTarget && ChangesItem(change, m_pItemTarget->GetItem().GetRecNum());
}

void UnitLineComboBox::ReadLineUnit() {
    // Negative record numbers are turned into 0, so m_lineUnit has one value for no unit.
    m_lineUnit.SetRecNum(std::max(m_pItemTarget->GetUnit().GetRecNum(), 0));
}

void UnitLineComboBox::SetLineUnit(int recNum) {
    m_pItemTarget->SetUnit(CUnit(recNum, featurePlain), GetUnitListener());
    // Read back from the line instead of copied from recNum, so m_lineUnit agrees with what the
    // line holds.
    ReadLineUnit();
}

bool UnitLineComboBox::AllowsQuantity(const BalType& quantity) const {
    const CItemTarget& line = *m_pItemTarget;
    const CTransaction& transaction = line.GetTransaction();
    const ResultCode verdict =
        transaction.CheckItemQty(line, line.GetItem(), line.GetQtyCheckContext(), quantity);
    if (Result::Failed(verdict)) TxnHandleReturn(verdict, &transaction, nullptr, 0);
    return !Result::Failed(verdict);
}
