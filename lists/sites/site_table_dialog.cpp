/*
 * Runs the context menu of the table and copies a value down a column, leaving what a cell holds
 * to the derived dialogs. Menu events come in through OnEvent; the chosen command arrives by
 * AllowsCommand and OnDoMenuCommand at CopyDown, which calls CopyCell row by row and then
 * OnCopiedDown. Notices about lists are passed on only while the form is open.
 */
#include "lists/sites/site_table_dialog.h"

#include "lists/sites/el_citem_site_codes.h"
#include "platform/formsmith/field_texts.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/window_events.h"
#include "platform/rollbook/list_locks.h"

namespace {

constexpr short tableMenu = 313;
constexpr int notCopied = 2865;

constexpr struct {
    ResultCode result;
    int entry;
} refusals[] = {
    {ItemSiteResult::reorderPointNotBelowMax, 1780},
    {ItemSiteResult::maxNotAboveReorderPoint, 1784},
    {ItemSiteResult::negativeQuantity, 1785},
};

}  // namespace

TeskTableTag* SiteTableDialog::GetTable() const {
    return m_form ? &*m_form->Find(table)->rows : nullptr;
}

void SiteTableDialog::OnReady() {
    for (const short column : {firstColumn, reorderColumn, maximumColumn}) {
        TableSetFieldFormat(GetTable(), column, quantityFormat);
    }
}

// An item that already has the lock isn't locked again. The lock stays with the item after this
// returns, so whoever owns the item must release it.
bool SiteTableDialog::LockForEditing(CItem& item) const {
    LockReturnInfoType info;
    if (item.IsWriteLocked() || item.AcquireWriteLock(&info)) return true;
    EdListTellWhyLocked(info, GetItemListPtr(), m_form);
    return false;
}

void SiteTableDialog::CopyDown() {
    TeskTableTag* rows = GetTable();
    const FormObjTag* column = rows ? rows->Find(rows->column) : nullptr;
    if (!column || !column->IsUsable() || rows->current < 0) return;
    int leftOut = 0;
    // The round starts at the current row itself, so CopyCell must bear the same row as source and
    // target. A refusal doesn't stop the rest: it is counted, and one message at the end gives the
    // number.
    for (int row = rows->current; row < rows->GetRowCount(); ++row) {
        if (!CopyCell(rows->current, row, column->id)) ++leftOut;
    }
    OnCopiedDown();
    if (leftOut > 0) {
        OVWarnMsgO(Text(Strings::furtherRefusals, notCopied, std::to_string(leftOut)).c_str());
    }
}

// The menu belongs to the form until formFreeMenu brings it back to OnFreeContextMenu, which
// deletes it.
MenuInfo* SiteTableDialog::OnGetContextMenu(short) {
    return new MenuInfo(tableMenu, GetOVWinInstance(), false, true);
}

void SiteTableDialog::OnFreeContextMenu(MenuInfo* menu) { delete menu; }

void SiteTableDialog::OnSetMenuState(SetMenuStateTag* state) {
    TeskTableTag* rows = GetTable();
    // The command needs a current row and column, and a row that passes validation; otherwise the
    // menu item is left as it is.
    if (rows && rows->current >= 0 && TableGetCurrentFieldId(rows) != 0 &&
        TableValidateRow(rows, true, false)) {
        GlueEnableMenuItem(state->m_menu, menuCopyDown);
    }
}

bool SiteTableDialog::OnDoMenuCommand(int command) {
    if (command == menuCopyDown) CopyDown();
    // AllowsCommand turns this round, so false lets the command go on, even after a copy.
    return false;
}

// A result that isn't in the table brings no message.
void SiteTableDialog::OnTableValidateFieldFailed(ResultCode result) {
    for (const auto& refusal : refusals) {
        if (refusal.result != result) continue;
        OVWarnMsgO(Text(Strings::furtherRefusals, refusal.entry).c_str());
    }
}

std::int64_t SiteTableDialog::OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                                      std::int64_t) {
    if (event == formGetMenu) return ListData(OnGetContextMenu(object ? object->id : 0));
    if (event == formFreeMenu) OnFreeContextMenu(ListData::Pointer<MenuInfo>(lData1));
    if (event == formSetMenuState) OnSetMenuState(ListData::Pointer<SetMenuStateTag>(lData1));
    return 0;
}

void SiteTableDialog::OnNotify(const CNotifyDataEdListElementForUI* data) {
    if (!m_form) return;
    if (data->m_element) {
        OnNotifyEdListChanged(*data);
    } else {
        OnChangesTakenBack(data->m_list);
    }
}
