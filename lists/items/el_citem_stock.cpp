// The stock of an inventory part or assembly. What its record keeps of it is the sum of the item's
// lines (platform/entrymill/item_history.h), and follows every transaction that changes them.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/items/el_citem_pending.h"
#include "lists/sites/item_inventory_site_info_row.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/basekit/bal_math.h"
#include "platform/hostframe/closed_books.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/session.h"

using namespace OvEnumerations;
using Util::Ops::Verify;

namespace {

// Lines marked whole replace the stock that the record keeps, so the sums start from nothing.
// Otherwise the lines hold changes, which are added to the kept figures: 10 on hand and a change
// of -3 give 7. All sums are checked before the first setter runs, so a refused item isn't left
// half changed.
Util::Status FollowLines(CItem& item, const ApproveDataStock::Item& lines) {
    ItemHistEntryType stock;
    if (!lines.m_isWhole) {
        stock = {.onHand = item.GetQtyOnHand(),
                 .value = item.GetValOnHand(),
                 .onPurchaseOrder = item.GetQtyOnOrder(),
                 .onSalesOrder = item.GetQtyOnSalesOrder(),
                 .toBeBuilt = item.GetQtyToBeBuiltByPendingBuildTxns(),
                 .requiredByBuilds = item.GetQtyRequiredByPendingBuildTxns(),
                 .latestDate = item.GetLatestTargDate(),
                 .latestLine = static_cast<int>(item.GetLatestTargNum())};
    }
    for (const auto& [place, there] : lines.m_places) stock.Add(there);
    for (const BalType& sum : {stock.onHand, stock.value, stock.onPurchaseOrder, stock.onSalesOrder,
                               stock.toBeBuilt, stock.requiredByBuilds}) {
        if (ValidateAmount(sum)) continue;
        return {Result::fail,
                '"' + std::string(item.GetName()) +
                    "\" would get a stock that is too large to keep. Nothing was saved."};
    }
    item.InternalSetQtyOnHand(stock.onHand);
    item.InternalSetValOnHand(stock.value);
    // Without any on hand, what one has cost is still of use.
    const BalType average = stock.GetAverageCost();
    // The average is left as it was when nothing is on hand or when the quotient is out of range;
    // neither counts as a failure.
    if (stock.onHand.IsNonZero() && ValidateAmount(average)) item.InternalSetAvgCost(average);
    item.InternalSetQtyOnOrder(stock.onPurchaseOrder);
    item.InternalSetQtyOnSalesOrder(stock.onSalesOrder);
    item.InternalSetQtyToBeBuiltByPendingBuildTxns(stock.toBeBuilt);
    item.InternalSetQtyRequiredByPendingBuildTxns(stock.requiredByBuilds);
    item.InternalSetLatestTargDate(stock.latestDate);
    item.InternalSetLatestTargNum(stock.latestLine);
    // The fields set above are internal ones, hence the flag for the write.
    return item.WriteToDisk(writeInternalFields) ? Util::Status() : LastWriteFailure();
}

// Called with the stock changes of a transaction that is up for approval. The single object below
// lives as long as the module, and a failed status from here carries FollowLines' message.
class StockKeeper final : Approve<ApproveDataStock> {
    void OnApprove(Util::Status& status, const ApproveDataStock* changed) override {
        EdListTag* list = EdListTypeToList(EL_ITEM);
        // Without a loaded item list there is nothing to update, and the status stays as it came.
        if (!list || !list->GetCache()) return;
        status = EdListRefreshList(list);
        for (const ApproveDataStock::Item& lines : changed->m_items) {
            // After the first failure the remaining items are passed over, so that the status
            // keeps the cause. Items that the list no longer has are passed over too.
            if (status.Failed() || !EdListGetElementHeader(list, lines.m_item)) continue;
            CItem item(lines.m_item, featurePlain);
            if (item.IsInventoryOrAssembly() && !item.GetDeleted()) {
                status = FollowLines(item, lines);
            }
        }
    }
} stockKeeper;

}  // namespace

// -- On a day, and at a site

ResultCode CItem::GetInvInfo(const DateType32& date, const ItemHistOutputs& outputs) const {
    if (!Verify(IsValidComponentTypeForAssembly(), "(IsValidComponentTypeForAssembly())")) {
        return Result::fail;
    }
    return Succeeded(ItemHistInvDataOn(*this, date, outputs)) ? Result::ok : Result::fail;
}

// Other than GetInvInfo, this tells an unsuitable item type apart from other failures by its own
// code. `found` is written only on success, so a caller's earlier values survive a failure.
ResultCode CItem::GetInvInfoPerSite(const ItemSiteDataNeedType& need, const CSite& site,
                                    const DateType32& date, ItemSiteDataType& found) const {
    if (!Verify(IsValidComponentTypeForAssembly(), "(this->IsValidComponentTypeForAssembly())")) {
        return ItemResult::componentType;
    }
    if (site.IsNotValid() || !IsSiteIDValid(site.GetRecNum())) return Result::fail;
    CItemSiteDataMgr::ItemSiteMap pairs;
    // One item and one site are asked for, so at most their own pair is of interest below. The
    // last argument tells whether the site lies within another.
    const Util::Status status = CItemSiteDataMgr::GetItemSitesInfo(
        need, {GetRecNum()}, {site.GetRecNum()}, date, pairs, false, site.HasAParent());
    if (!Succeeded(status)) return status.GetCode();
    // Nothing where the site has never had the item.
    found = pairs[CItemSiteDataMgr::GetItemSiteKeyFromIds(GetRecNum(), site.GetRecNum())];
    return Result::ok;
}

// Reading takes no lock, and what can't be read may have stock.
unsigned char CItem::AllChildrenHaveZeroQtyOnHand() const {
    // A negative quantity counts as stock as well: a part with -2 on hand makes this false, just
    // as one with 2 does.
    return Succeeded(EdListRefreshList(GetList())) &&
           !AnyPart(*this, [](const CItem& part) { return part.GetQtyOnHand().IsNonZero(); });
}

// Takes the stock from the record on disk into this element, so that saving the element doesn't
// put back figures that transactions have changed since it was read. Other edits in the element
// stay. Without a record on disk nothing is touched.
void CItem::VerifyUpdateItemInventory() {
    const CItem stored(GetRecNum(), featureReadOnlyDisk);
    if (!stored.HasDiskData()) return;
    for (const auto& place : {placeOfQtyOnHand, placeOfValOnHand, placeOfAvgCost, placeOfQtyOnOrder,
                              placeOfQtyOnSalesOrder, placeOfQtyToBeBuiltByPendingBuildTxns,
                              placeOfQtyRequiredByPendingBuildTxns}) {
        Write(place, stored.Read(place));
    }
    InternalSetLatestTargDate(stored.GetLatestTargDate());
    InternalSetLatestTargNum(stored.GetLatestTargNum());
    InternalSetHistDiskSize(stored.GetHistDiskSize());
}

// -- What is entered on the form

unsigned char CItem::HandleQntyOnHandChange(CItemEditStateType* state) {
    const BalType value =
        Qnty2Bal(BalMultiply(GetUnitCost(), state ? state->GetQtyOnHand() : GetQtyOnHand()));
    if (state) state->totalValue = value;
    InternalSetValOnHand(value);
    InternalSetAvgCost(Bal2Qnty(GetUnitCost()));
    return true;
}

// The other direction: the quantity stays and the average cost follows from the value entered.
// 30.00 for 12 on hand gives 2.50. As in HandleQntyOnHandChange, the form's quantity goes before
// the element's when there is a form.
unsigned char CItem::HandleTotalValueChange(CItemEditStateType* state) {
    ItemHistEntryType entered;
    entered.onHand = Bal2Qnty(state ? state->GetQtyOnHand() : GetQtyOnHand());
    entered.value = GetTotalValue();
    if (state) state->totalValue = entered.value;
    InternalSetAvgCost(entered.GetAverageCost());
    return true;
}

// Fills in the posting account from the cost account's reimbursement account, but only for an item
// that is passed through, holds no stock and has no posting account yet, so a choice already made
// isn't overwritten. True means that the account was set.
unsigned char CItem::HandleCogsAccntChange() {
    if (IsInventoryOrAssembly() || !GetIsPassedThru() || GetPostAccnt().IsValid() ||
        !PrefGetPrefHandleRef()->GetTrackReimbAccnts()) {
        return false;
    }
    return !Result::Failed(SetPostAccnt(GetCogsAccnt().GetReimbAccnt()));
}

// Changing an account affects past transactions of the item. That is free when no books are closed
// or the stored item has no lines before the closing date, and otherwise needs the permission.
// With the conditions in this order, the right is asked for only when it matters.
unsigned char CItem::CanChangeItemAccount(const CItem& stored) const {
    const DateType32 closed = PrefGetPrefHandleRef()->GetCurrentClosingDate();
    return !closed.IsSet() || !HasTargetsBeforeDate(stored, closed) ||
           FeaturePermissionAvailable(changeClosedTransactions, 0);
}

// Narrower than the check for locks: an assembly qualifies only when it is passed through, while
// an inventory part or a non-inventory item always does.
bool CItem::IsValidManPartNumType() const {
    return IsValidManPartNumTypeForLocksValidation() &&
           (GetType() != ITEM_ASSEMBLY || GetIsPassedThru());
}

bool CItem::IsValidManPartNumTypeForLocksValidation() const {
    return IsInventoryOrAssembly() || GetType() == ITEM_NON_INVENTORY;
}

// -- The rows of the sites

void CItem::AddItemSiteRow(ItemInventorySiteInfoRow* row) {
    if (row) {
        auto& rows = Pending().siteRows;
        // One may wait there since a refused save, and would be booked too.
        std::erase_if(rows, [&](const auto& former) {
            return former->GetSiteRecNum() == row->GetSiteRecNum();
        });
        rows.emplace_back(row);
    }
    ReCalculateQOHFromSites();
}

ItemInventorySiteInfoRow* CItem::GetItemSiteRow(int site) const {
    for (const auto& row : Pending().siteRows) {
        if (row->GetSiteRecNum() == site) return row.get();
    }
    return nullptr;
}

const std::vector<std::unique_ptr<ItemInventorySiteInfoRow>>& CItem::GetItemSiteRows() const {
    return Pending().siteRows;
}

// While rows are pending, the quantity on hand is their sum: sites with 5 and 7 give 12. Without
// rows it becomes zero, so don't call this for an item whose quantity doesn't come from rows.
void CItem::ReCalculateQOHFromSites() {
    BalType sum = ItemAmounts::zeroQuantity;
    for (const auto& row : Pending().siteRows) BalAddPtr(&sum, row->GetQOH());
    InternalSetQtyOnHand(sum);
}

// Change a row's quantity through this and not through the row, or the item's sum falls behind.
bool CItem::SetSiteQtyOnHand(int site, const BalType& quantity) {
    ItemInventorySiteInfoRow* row = GetItemSiteRow(site);
    if (!row) return false;
    row->SetQOH(quantity);
    ReCalculateQOHFromSites();
    return true;
}

bool CItem::SetDefaultPurchaseBin(int site, const CSite& bin) {
    ItemInventorySiteInfoRow* row = GetItemSiteRow(site);
    if (row) row->SetDefaultPurchaseBin(bin);
    return row;
}

bool CItem::SetDefaultSalesBin(int site, const CSite& bin) {
    ItemInventorySiteInfoRow* row = GetItemSiteRow(site);
    if (row) row->SetDefaultSalesBin(bin);
    return row;
}

// The list is locked before its rows, and only once however often this is called. When a row
// refuses, the rows after it aren't tried, but the flag stays set, so the caller still has to call
// ReleaseItemSiteRows.
bool CItem::LockItemSiteRows(LockReturnInfoType* info) {
    ItemPendingWork& pending = Pending();
    pending.locksItemSiteList =
        pending.locksItemSiteList || EdListLockList(info, GetItemSiteListPtr());
    return pending.locksItemSiteList && std::ranges::all_of(pending.siteRows, [&](const auto& row) {
               return row->AcquireInternalLock(info);
           });
}

void CItem::ReleaseItemSiteRows() {
    // Clearing the flag while reading it makes a second call do nothing. The rows are all
    // released, even those whose turn to be locked never came, so a row must put up with that.
    if (!m_own.pending || !std::exchange(Pending().locksItemSiteList, false)) return;
    EdListReleaseLockList(GetItemSiteListPtr());
    for (const auto& row : Pending().siteRows) row->ReleaseInternalLock();
}

// Call it once the item has its record number, which each row needs to refer to it. The first row
// that can't be saved ends the loop, and FailSaveUnless is given its result.
void CItem::SaveItemSiteRows() {
    for (const auto& row : Pending().siteRows) {
        row->SetItemRecNum(GetRecNum());
        if (!FailSaveUnless(row->SaveUserInfo(GetType()))) return;
    }
}

void CItem::DropItemSiteRows() {
    if (m_own.pending) Pending().siteRows.clear();
}
