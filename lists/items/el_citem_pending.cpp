#include "lists/items/el_citem_pending.h"

#include "lists/sites/item_inventory_site_info_row.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/refusals.h"

void UnlockAndDelete::operator()(CItem* item) const {
    item->DropChanges();
    item->ReleaseAllLocks();
    delete item;
}

ItemPendingWork::ItemPendingWork() = default;

ItemPendingWork::~ItemPendingWork() {
    if (locksItemSiteList) EdListReleaseLockList(GetItemSiteListPtr());
}

ItemPendingWork& CItem::Pending() const {
    LeaveClosedFile();
    if (!m_own.pending) m_own.pending = std::make_shared<ItemPendingWork>();
    return *m_own.pending;
}

bool CItem::HasEntriesBesideRecord() const {
    const ItemPendingWork* pending = m_own.pending.get();
    return pending && (pending->areDiscountsEdited || !pending->discounts.empty() ||
                       !pending->siteRows.empty() || (IsNew() && !pending->notes.bytes.empty()));
}

void CItem::DropPendingEntries() {
    m_own.isSiteInfoEdited = false;
    if (!m_own.pending) return;
    ItemPendingWork& pending = Pending();
    pending.siteRows.clear();
    pending.discounts.clear();
    pending.areDiscountsEdited = pending.isDiscountUnitChanged = false;
    // What a saved item got with its first save is needed again if that is rolled back.
    if (IsNotNew()) return;
    pending.notes = {};
    pending.savedDiscounts.clear();
}

bool FailSaveUnless(const Util::Status& status) {
    if (CItem::Succeeded(status)) return true;
    status.LogFailure();
    if (IDBManager* file = DBMgr::DBManager::GetActiveFileMgr()) file->GetDatabase().Doom(status);
    return false;
}

Util::Status LastWriteFailure() { return CItem::GetLastFailure(Refusal::restNotSaved); }
