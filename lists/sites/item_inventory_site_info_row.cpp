#include "lists/sites/item_inventory_site_info_row.h"

#include "platform/rollbook/list_locks.h"

using namespace OvEnumerations;
using Row = ItemInventorySiteInfoRow;

namespace {

BalType EmptyIfZero(const BalType& quantity) {
    return quantity.IsZero() ? refBalEmptyQty : quantity;
}

}  // namespace

Row::ItemInventorySiteInfoRow(int site, int item, ItemTypeType type, int itemSite)
    : m_site(site), m_item(item), m_itemSite(itemSite, featurePlain) {
    if (itemSite == 0) return;
    m_onHand = m_itemSite.GetQntyOnHand();
    if (type == ITEM_INVENTORY) {
        m_reorder = EmptyIfZero(m_itemSite.GetReorderLevel());
        m_maximum = EmptyIfZero(m_itemSite.GetReorderInventoryQnty());
    } else if (type == ITEM_ASSEMBLY) {
        m_reorder = EmptyIfZero(m_itemSite.GetAssemblyBuildPoint());
        m_maximum = EmptyIfZero(m_itemSite.GetReorderAssemblyQnty());
    }
    m_purchaseBin.SetRecNum(m_itemSite.GetDefaultPurchaseBinId());
    m_salesBin.SetRecNum(m_itemSite.GetDefaultSalesBinId());
}

Row::~ItemInventorySiteInfoRow() { m_itemSite.ReleaseAllLocks(); }

ResultCode Row::SetQOH(const BalType& quantity, CBFunctor0) {
    m_onHand = quantity;
    return Result::ok;
}

ResultCode Row::SetReorder(const BalType& quantity, CBFunctor0) {
    m_reorder = quantity;
    m_isReorderChanged = true;
    return Result::ok;
}

ResultCode Row::SetReorderQnty(const BalType& quantity, CBFunctor0) {
    m_maximum = quantity;
    m_isMaximumChanged = true;
    return Result::ok;
}

ResultCode Row::SetDefaultPurchaseBin(const CSite& bin, CBFunctor0) {
    m_purchaseBin.SetRecNum(bin.GetRecNum());
    m_isPurchaseBinChanged = true;
    return Result::ok;
}

ResultCode Row::SetDefaultSalesBin(const CSite& bin, CBFunctor0) {
    m_salesBin.SetRecNum(bin.GetRecNum());
    m_isSalesBinChanged = true;
    return Result::ok;
}

bool Row::AcquireInternalLock(LockReturnInfoType* info) {
    return m_itemSite.IsNew() || m_itemSite.AcquireInternalLock(info);
}

void Row::ReleaseInternalLock() { m_itemSite.ReleaseInternalLock(); }

bool Row::IsDeleted() {
    if (!CSite(m_site, featurePlain).GetDeleted()) return false;
    ReleaseInternalLock();
    return true;
}

// The record is looked for each time, so that a row can be saved again after a rollback.
Util::Status Row::SaveUserInfo(ItemTypeType type) {
    if (!m_isReorderChanged && !m_isMaximumChanged && !m_isPurchaseBinChanged &&
        !m_isSalesBinChanged) {
        return {};
    }
    CItemSite stored(GetItemSiteIDByItemAndSite(m_item, m_site), featurePlain);
    const ElementWriteLock lock(stored);
    if (!lock) return ExplainRefusedLock();
    ResultCode refusal = Result::ok;
    const auto note = [&](ResultCode result) {
        if (Result::Failed(result)) refusal = result;
    };
    note(stored.SetSiteId(m_site));
    note(stored.SetItemId(m_item));
    if (type == ITEM_INVENTORY) {
        if (m_isReorderChanged) note(stored.SetReorderLevel(m_reorder));
        if (m_isMaximumChanged) note(stored.SetReorderInventoryQnty(m_maximum));
    } else if (type == ITEM_ASSEMBLY) {
        if (m_isReorderChanged) note(stored.SetAssemblyBuildPoint(m_reorder));
        if (m_isMaximumChanged) note(stored.SetReorderAssemblyQnty(m_maximum));
    }
    if (m_isPurchaseBinChanged) note(stored.SetDefaultPurchaseBinId(m_purchaseBin.GetRecNum()));
    if (m_isSalesBinChanged) note(stored.SetDefaultSalesBinId(m_salesBin.GetRecNum()));
    note(stored.SetDataBeforeValidate());
    if (Result::Failed(refusal)) {
        return {refusal, "What was entered for a site doesn't suit it: check its default bins."};
    }
    return stored.WriteToDisk() ? Util::Status()
                                : Util::Status(Result::fail, CItemSite::LastFailure());
}
