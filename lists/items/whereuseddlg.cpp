/*
 * Lists the assemblies that contain a target item, and replaces it in the selected ones or removes
 * it when there is no replacement. LoadRows fills the rows by a query, and OnEdListChanged keeps
 * them in step with the item list. Replace checks each selected assembly with ValidateComponent,
 * then has ReplaceIn lock, change and write it in a transaction of its own, so one failure doesn't
 * undo the others. It walks a copy of the rows, since a write can come back through
 * OnEdListChanged and alter m_rows.
 */
#include "lists/items/whereuseddlg.h"

#include "frame/refused_setters.h"
#include "lists/items/assemblycomponentsquery.h"
#include "lists/units/el_cunit.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"

namespace {

constexpr short formId = 10523;
constexpr int workingTexts = 10805;
constexpr int changeElement = 5;  // an action on a list that takes a right

enum Message {
    allReplaced = 196,
    removeQuestion = 257,
    removeTitle = 258,
    someNotReplaced = 2866,
    noTarget = 2867,
    nothingSelected = 2868,
};
// Numbers within Strings::furtherRefusals, so they aren't interchangeable with those of Message.
enum Refused { containsAssembly = 1347, isAssembly = 1348, isNoComponent = 1349 };

}  // namespace

ResultCode WhereUsedDlgRow::SetSelected(unsigned char selected, CBFunctor0) {
    // The right is asked here too, since a cell of the table is set through this method and not
    // through the select-all box.
    if (!WhereUsedDlg::CanChangeSelection()) return Result::fail;
    m_isSelected = selected;
    return Result::ok;
}

bool WhereUsedDlg::CanChangeSelection() {
    const CItem any;
    return ListPermissionAvailable(OvEnumerations::EL_ITEM, 0, changeElement, &any, true, 0);
}

void WhereUsedDlg::DoModal(const CItem& item) {
    m_target.SetRecNum(item.GetRecNum());
    // Runs before there is a form, which is why LoadRows tests m_table before it touches the
    // table.
    LoadRows();
    RunModal(GetOVListsInstance(), formId, nullptr,
             {{targetField, &m_target},
              {replacementField, &m_replacement},
              {table, static_cast<TableSourceBase*>(this)},
              {selectAllBox, &m_selectsAll}});
}

std::vector<FormBinding> WhereUsedDlg::GetColumns() {
    using Row = WhereUsedDlgRow;
    return {{selectedColumn, Cell(&Row::GetSelected, &Row::SetSelected)},
            {nameColumn, Cell(&Row::GetItem)},
            {descriptionColumn, Cell(&Row::GetDesc)}};
}

void WhereUsedDlg::OnReady() {
    // Replace writes at once, so there is nothing left to confirm with OK, and closing takes
    // nothing back.
    FormWinHideObj(m_form, buttonOK);
    FormWinSetObjTitle(m_form, buttonCancel, "Close");
}

void WhereUsedDlg::OnChanged(short object) {
    if (object == targetField) {
        LoadRows();
        // The tick was given for the old target's rows and says nothing about the new ones.
        ClearSelectAll();
    } else if (object == selectAllBox) {
        if (!CanChangeSelection()) return ClearSelectAll();
        for (WhereUsedDlgRow& row : m_rows) row.SetSelected(m_selectsAll);
        Refresh(m_form, table);
    }
}

FormClickReturnType WhereUsedDlg::OnClicked(short object) {
    if (object == replaceButton) Replace();
    return clickGoOn;
}

void WhereUsedDlg::ClearSelectAll() {
    m_selectsAll = false;
    Refresh(m_form, selectAllBox);
}

// -- The rows

Util::Status WhereUsedDlg::LoadRows(const CItem& target, std::vector<WhereUsedDlgRow>& rows) {
    rows.clear();
    if (target.IsNew()) return {};
    std::vector<int> assemblies;
    const Util::Status status = GetAssembliesUsing(target.GetRecNum(), assemblies);
    CItem assembly;
    for (const int recNum : assemblies) {
        assembly.SetRecNum(recNum);
        // Hidden assemblies get no row here, so Replace, which goes by the rows, passes over them.
        if (!assembly.GetIsHidden()) rows.emplace_back(assembly);
    }
    return status;
}

void WhereUsedDlg::LoadRows() {
    const Util::Status status = LoadRows(m_target, m_rows);
    // The table is rebuilt before the warning, so that it already matches m_rows while the message
    // is open.
    if (m_table) TableReinit(m_table, true);
    if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
}

bool WhereUsedDlg::UsesTarget(const CItem& assembly) const {
    for (short line = 0; m_target.IsValid() && line < assembly.GetComponentCount(); ++line) {
        if (assembly.GetComponentItem(line) == m_target) return true;
    }
    return false;
}

void WhereUsedDlg::RemoveRow(int recNum) {
    const auto isIt = [&](const WhereUsedDlgRow& row) { return row.GetItemRecNum() == recNum; };
    if (std::erase_if(m_rows, isIt) > 0 && m_table) TableReinit(m_table, true);
}

void WhereUsedDlg::OnEditRow(int row) {
    if (row < 0 || row >= GetRowCount()) return;
    const CItem assembly(m_rows[row].GetItemRecNum(), featurePlain);
    CArguments arguments;
    arguments.PutEdListElem("RecordNumber", assembly);
    arguments.PutString("Modal", "1");
    const Util::Status edited = OVCommands.Execute("ovw:edit_item?" + arguments.GetText());
    if (edited.Failed()) OVWarnMsgO(edited.GetMessage().c_str());
    if (!UsesTarget(assembly)) RemoveRow(assembly.GetRecNum());
}

void WhereUsedDlg::OnEdListChanged(const CNotifyDataEdListElementForUI& data) {
    if (!m_form || data.m_list != GetItemListPtr()) return;
    // What the rows have followed may have been rolled back.
    if (!data.m_element) return LoadRows();
    const auto* item = static_cast<const CItem*>(data.m_element);
    if (data.m_kind == elementRemoved) return RemoveRow(item->GetRecNum());
    if (data.m_kind != elementChanged) return;
    // A known row only gets new texts, even if its item has stopped using the target. OnEditRow
    // and the reload at the end of Replace take such rows out.
    const auto row = std::ranges::find(m_rows, item->GetRecNum(), &WhereUsedDlgRow::GetItemRecNum);
    if (row != m_rows.end()) {
        row->SetItem(item->GetName());
        row->SetDesc(item->GetLongDesc());
    } else if (data.m_isNew && UsesTarget(*item)) {
        m_rows.emplace_back(*item);
        if (m_table) TableReinit(m_table, true);
    }
}

// -- Replacing

bool WhereUsedDlg::ValidateComponent(const CItem& assembly, const CItem& replacement) {
    const std::string whole = assembly.GetName(), part = replacement.GetName();
    const auto refuse = [](Refused why, const auto&... names) {
        OVWarnMsgO(Text(Strings::furtherRefusals, why, names...).c_str());
        return false;
    };
    // An empty replacement means removal, so its type isn't judged.
    if (replacement.IsValid() && !replacement.IsValidComponentTypeForAssembly()) {
        return refuse(isNoComponent, part);
    }
    // Keeps assemblies from containing themselves, directly or through a part: a door can't be a
    // component of itself, nor can a house that contains the door be a component of the door.
    switch (const ResultCode result = assembly.ValidateComponent(replacement)) {
        case ItemResult::componentIsAssembly:
            return refuse(isAssembly, whole);
        case ItemResult::componentContainsAssembly:
            return refuse(containsAssembly, whole, part, part, whole);
        default:
            return result == Result::ok;
    }
}

void WhereUsedDlg::RemoveInvalidComponents(CItem& assembly) {
    // Closes the gaps in place. With lines A, empty, C, the C moves from 2 to 1 and kept ends at
    // 2. Since kept never passes line, no line is overwritten before it has been read.
    short kept = 0;
    for (short line = 0; line < assembly.GetComponentCount(); ++line) {
        if (assembly.GetComponentItem(line).IsNotValid()) continue;
        if (line != kept) {
            FailSaveOnRefusal({assembly.SetComponentItem(kept, assembly.GetComponentItem(line)),
                               assembly.SetComponentQty(kept, assembly.GetComponentQty(line)),
                               assembly.SetComponentUnit(kept, assembly.GetComponentUnit(line))});
        }
        ++kept;
    }
    if (kept == assembly.GetComponentCount()) return;
    // After the moves, the lines from kept on are leftovers, such as the old C at 2. The lower
    // count puts them behind the last line.
    FailSaveOnRefusal({assembly.SetSubCount(kept)});
    assembly.DropLinesBehindLast();
}

bool WhereUsedDlg::ReplaceIn(CItem& assembly) const {
    // The failure is shared by all items, and Replace reads it after a false answer. Without this,
    // a text from an earlier assembly could be reported for this one.
    CItem::LastFailure().clear();
    const ElementWriteLock lock(assembly);
    if (!lock) return CItem::Succeeded(ExplainRefusedLock());
    if (assembly.IsNotValid()) return CItem::Succeeded(Refuse(Refusal::deletedMeanwhile));
    // Declared after the lock and so destroyed before it: on an early return the uncommitted
    // transaction ends while the record is still locked.
    DBMgr::DMTransactionHelper transaction;
    if (!CItem::Succeeded(transaction.GetStatus())) return false;
    // Another user may have changed the replacement since it was judged.
    if (Result::Failed(assembly.ValidateComponent(m_replacement))) return false;
    // Noted before any line changes, to be compared with the new total below.
    const BalType cost = assembly.GetUnitCost();
    for (short line = 0; line < assembly.GetComponentCount(); ++line) {
        // There is no break after a match, because the target may stand on several lines.
        if (assembly.GetComponentItem(line) != m_target) continue;
        if (Result::Failed(assembly.SetComponentItem(line, m_replacement))) return false;
        // The line's unit is one of the old item's.
        if (m_replacement.GetUnitSet() != m_target.GetUnitSet() &&
            Result::Failed(assembly.SetComponentUnit(line, CUnit(featurePlain)))) {
            return false;
        }
    }
    // After a removal the matching lines are merely empty; this takes them out. It comes before
    // the total, which is then made from the final lines.
    RemoveInvalidComponents(assembly);
    assembly.UpdateTotalBOMCost();
    // A replacement that leaves the total the same doesn't set off what follows a new cost.
    if (assembly.GetUnitCost() != cost && Result::Failed(assembly.FollowNewCost())) return false;
    // The commit comes last, so the assembly and what follows its cost are stored together or not
    // at all.
    return assembly.WriteToDisk() && assembly.WriteCostFollowersUnderLock() &&
           CItem::Succeeded(transaction.Commit());
}

void WhereUsedDlg::Replace() {
    if (m_target.IsNotValid()) return OVWarnMsgO3(noTarget);
    if (m_replacement.IsNotValid() && !OVConfirmMsgO(removeTitle, removeQuestion)) return;
    // Who refuses it says why.
    if (!CanChangeSelection()) return;
    bool isAnySelected = false, areAllValid = true;
    std::string failure;
    DoWorking(GetOVListsInstance(), GetRowCount(), workingTexts, 1, 1);
    // The rows hear of what is written.
    for (const WhereUsedDlgRow& row : std::vector(m_rows)) {
        // Counted before the selection is tested, because the total given to DoWorking takes in
        // all rows.
        Percent(1);
        if (!row.GetSelected()) continue;
        isAnySelected = true;
        CItem assembly(row.GetItemRecNum(), featurePlain);
        if (!ValidateComponent(assembly, m_replacement)) {
            // ValidateComponent does its own telling, so a flag is enough here. Failures of
            // ReplaceIn are held back until the loop is over, and only the first text is kept.
            areAllValid = false;
        } else if (!ReplaceIn(assembly) && failure.empty()) {
            failure = CItem::GetLastFailure(Refusal::restNotSaved).GetMessage();
        }
    }
    EndWorking();
    if (!isAnySelected) return OVWarnMsgO3(nothingSelected);
    // Assemblies that no longer contain the target lose their rows here, while those that failed
    // are listed again.
    LoadRows();
    if (!failure.empty()) {
        const std::string text = OVMessage(someNotReplaced).GetText() + "\n" + failure;
        return OVWarnMsgO3(text.c_str());
    }
    // Ends without the message of success when an assembly was refused, though others may have
    // been changed.
    if (!areAllValid) return;
    ClearSelectAll();
    OVInfoMsgO(allReplaced);
}
