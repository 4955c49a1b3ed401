/*
 * Carries the stock settings of one item at one site or bin from the item site record to the cells
 * of a dialog and back. The constructors copy quantities and default bins into m_data, the binders
 * let cells read, check and change them, and each setter for a value that is saved raises a flag.
 * SaveUserInfo then writes just the flagged values to a record it looks up anew. The lock on the
 * dialog's item and the one on the item site are separate; m_locked keeps only the second.
 */
#include "lists/sites/item_inventory_site_info_row.h"

#include "lists/sites/iteminventorysiteinfo.h"
#include "platform/rollbook/list_locks.h"

using namespace OvEnumerations;
using Row = ItemInventorySiteInfoRow;

namespace {

constexpr char indentOfBins[] = "    ";

bool IsEmpty(const BalType& cell) { return cell.flags & (BalType::neverSet | BalType::blank); }

// An empty side sets no limit, so a reorder point of 5 passes with a blank maximum. Where both are
// given, equality is refused: 5 against 10 passes, 10 against 10 doesn't.
bool AreInOrder(const BalType& reorder, const BalType& maximum) {
    return IsEmpty(reorder) || IsEmpty(maximum) || reorder < maximum;
}

}  // namespace

Row::ItemInventorySiteInfoRow(ItemInventorySiteInfoDialog* dialog, const CSite* site, int item,
                              ItemType type) {
    m_data.dialog = dialog;
    m_data.item = item;
    if (!site) return;
    m_data.site = site->GetRecNum();
    m_data.isBin = site->GetSubLevel() == 1;
    m_data.name = (std::string(m_data.isBin ? indentOfBins : "") + site->GetName()).c_str();
    // Without a site number, or for an item that isn't in the list, no item site is looked up and
    // the quantities keep their blank defaults.
    if (m_data.site != 0 && EdListGetElementHeader(GetItemListPtr(), item)) {
        CreateItemSiteAndInitQty(GetItemSiteIDByItemAndSite(item, m_data.site), type);
    }
}

Row::ItemInventorySiteInfoRow(int site, int item, ItemType type, int itemSite) {
    m_data.site = site;
    m_data.item = item;
    CreateItemSiteAndInitQty(itemSite, type);
}

Row::~ItemInventorySiteInfoRow() { ReleaseInternalLock(); }

void Row::CreateItemSiteAndInitQty(int recNum, ItemType type) {
    m_data.itemSite = recNum;
    if (recNum == 0) return;
    const CItemSite itemSite(recNum, featurePlain);
    TakeQuantities(itemSite, type);
    // Done here and not in TakeQuantities, so zeros are blanked only when the row is made;
    // SetFromItemSite leaves a zero as it is.
    m_data.reorder = EmptyIfZero(m_data.reorder);
    m_data.maximum = EmptyIfZero(m_data.maximum);
    m_data.purchaseBin.SetRecNum(itemSite.GetDefaultPurchaseBinId());
    m_data.salesBin.SetRecNum(itemSite.GetDefaultSalesBinId());
}

void Row::TakeQuantities(const CItemSite& itemSite, ItemType type) {
    m_data.onHand = itemSite.GetQntyOnHand();
    if (type == ITEM_INVENTORY) {
        m_data.reorder = itemSite.GetReorderLevel();
        m_data.maximum = itemSite.GetReorderInventoryQnty();
    } else if (type == ITEM_ASSEMBLY) {
        m_data.reorder = itemSite.GetAssemblyBuildPoint();
        m_data.maximum = itemSite.GetReorderAssemblyQnty();
    }
}

void Row::SetFromItemSite(const CItemSite* itemSite) {
    if (itemSite) TakeQuantities(*itemSite, CItem(m_data.item, featurePlain).GetType());
}

bool Row::IsDeleted() {
    if (!CSite(m_data.site, featurePlain).GetDeleted()) return false;
    // The lock is given up along with the item site. With itemSite at 0, a later
    // AcquireInternalLock finds nothing to lock and succeeds.
    ReleaseInternalLock();
    m_data.itemSite = 0;
    return true;
}

// -- Its cells

ResultCode Row::SetSite(const Util::TString& name, CBFunctor0) {
    m_data.name = name;
    return Result::ok;
}

// Raises no flag, so a row where only this quantity was changed counts as unchanged and
// SaveUserInfo returns at once.
ResultCode Row::SetQOH(const BalType& quantity, CBFunctor0) {
    m_data.onHand = quantity;
    return Result::ok;
}

// A blank passes, and so does a negative quantity while the preference is off; -3 is refused only
// when it is on.
ResultCode Row::ValidateQOH(const BalType& quantity) {
    const bool isRefused = !IsEmpty(quantity) && quantity.IsNegative() &&
                           PrefGetPrefHandleRef()->GetBlockIfSiteQtyNegative();
    return isRefused ? ItemSiteResult::negativeQuantity : Result::ok;
}

ResultCode Row::SetReorder(const BalType& quantity, CBFunctor0) {
    m_data.reorder = quantity;
    m_data.isReorderChanged = true;
    return Result::ok;
}

// Checks the new value against the maximum the row has now. To go from 5 and 10 to 20 and 30, the
// maximum has to be entered first, since 20 isn't below 10.
ResultCode Row::ValidateReorder(const BalType& quantity) {
    return AreInOrder(quantity, m_data.maximum) ? Result::ok
                                                : ItemSiteResult::reorderPointNotBelowMax;
}

ResultCode Row::SetReorderQnty(const BalType& quantity, CBFunctor0) {
    m_data.maximum = quantity;
    m_data.isMaximumChanged = true;
    return Result::ok;
}

ResultCode Row::ValidateReorderQnty(const BalType& quantity) {
    return AreInOrder(m_data.reorder, quantity) ? Result::ok
                                                : ItemSiteResult::maxNotAboveReorderPoint;
}

BinderOf<const Util::TString&>* Row::SiteBinder() const {
    return MakeBinder(this, &Row::SetSite, &Row::GetSite);
}
BinderOf<const BalType&>* Row::QOHBinder() const {
    return MakeBinder(this, &Row::SetQOH, &Row::GetQOH, &Row::ValidateQOH);
}
BinderOf<const BalType&>* Row::ReorderBinder() const {
    return MakeBinder(this, &Row::SetReorder, &Row::GetReorder, &Row::ValidateReorder);
}
BinderOf<const BalType&>* Row::ReorderQntyBinder() const {
    return MakeBinder(this, &Row::SetReorderQnty, &Row::GetReorderQnty, &Row::ValidateReorderQnty);
}

ResultCode Row::SetDefaultPurchaseBin(const CSite& bin, CBFunctor0) {
    // Refuses before anything is changed, so a failed call leaves both the bin and its flag as
    // they were.
    if (const ResultCode unsaved = MustBeWritten(bin); Result::Failed(unsaved)) return unsaved;
    m_data.purchaseBin.SetRecNum(bin.GetRecNum());
    m_data.isPurchaseBinChanged = true;
    return Result::ok;
}

ResultCode Row::SetDefaultSalesBin(const CSite& bin, CBFunctor0) {
    if (const ResultCode unsaved = MustBeWritten(bin); Result::Failed(unsaved)) return unsaved;
    m_data.salesBin.SetRecNum(bin.GetRecNum());
    m_data.isSalesBinChanged = true;
    return Result::ok;
}

// -- Saving

bool Row::AcquireWriteLock() {
    if (!m_data.dialog) return true;
    CItem& item = *m_data.dialog->GetItem();
    if (!m_data.dialog->LockForEditing(item)) return false;
    item.SetIsItemSiteInfoEdited(true);
    return true;
}

// Also succeeds where nothing new has to be locked: there is no record, it is deleted, or this row
// holds the lock already. The record moves into m_locked only when its lock was granted, so a
// filled m_locked means there is a lock to release.
bool Row::AcquireInternalLock(LockReturnInfoType* info) {
    if (m_data.itemSite == 0 || m_locked) return true;
    auto itemSite = std::make_unique<CItemSite>(m_data.itemSite, featurePlain);
    if (itemSite->GetDeleted()) return true;
    if (itemSite->AcquireInternalLock(info)) m_locked = std::move(itemSite);
    return m_locked != nullptr;
}

void Row::ReleaseInternalLock() {
    if (m_locked) m_locked->ReleaseAllLocks();
    m_locked.reset();
}

bool Row::IsChanged() const {
    return m_data.isReorderChanged || m_data.isMaximumChanged || m_data.isPurchaseBinChanged ||
           m_data.isSalesBinChanged;
}

// The record is looked for each time: a transaction may have made it meanwhile, and a row can be
// saved again after a rollback.
Util::Status Row::SaveUserInfo(ItemType type) {
    // The flags stay up after a save, so a second call writes the same values again.
    if (!IsChanged() || IsDeleted()) return {};
    const Data& row = m_data;
    CItemSite stored(GetItemSiteIDByItemAndSite(row.item, row.site), featurePlain);
    const ElementWriteLock lock(stored);
    if (!lock) return ExplainRefusedLock();
    ResultCode refusal = Result::ok;
    // Lets the remaining setters run and keeps the last failure; a good result after a bad one
    // doesn't hide it.
    const auto note = [&](ResultCode result) {
        if (Result::Failed(result)) refusal = result;
    };
    note(stored.SetSiteId(row.site));
    note(stored.SetItemId(row.item));
    if (type == ITEM_INVENTORY) {
        if (row.isReorderChanged) note(stored.SetReorderLevel(row.reorder));
        if (row.isMaximumChanged) note(stored.SetReorderInventoryQnty(row.maximum));
    } else if (type == ITEM_ASSEMBLY) {
        if (row.isReorderChanged) note(stored.SetAssemblyBuildPoint(row.reorder));
        if (row.isMaximumChanged) note(stored.SetReorderAssemblyQnty(row.maximum));
    }
    if (row.isPurchaseBinChanged) note(stored.SetDefaultPurchaseBinId(row.purchaseBin.GetRecNum()));
    if (row.isSalesBinChanged) note(stored.SetDefaultSalesBinId(row.salesBin.GetRecNum()));
    note(stored.SetDataBeforeValidate());
    if (Result::Failed(refusal)) {
        return {refusal, "What was entered for a site doesn't suit it: check its default bins."};
    }
    return stored.WriteToDisk() ? Util::Status()
                                : Util::Status(Result::fail, CItemSite::LastFailure());
}
