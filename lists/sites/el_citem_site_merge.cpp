// What becomes of an item's item sites when the item is merged into another one, or deleted.
#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/sites/el_citem_site.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"

namespace {

// Each getter stands with the setter of the same quantity, and MergeAtSite goes through them all.
// Pending transfers are included, unlike in SetQuantities. A quantity that is missing here would
// be lost in a merge.
constexpr struct {
    BalType (CItemSite::*get)() const;
    ResultCode (CItemSite::*set)(const BalType&, CBFunctor0);
} quantities[] = {
    {&CItemSite::GetQntyOnHand, &CItemSite::SetQntyOnHand},
    {&CItemSite::GetQntyOnPurchaseOrder, &CItemSite::SetQntyOnPurchaseOrder},
    {&CItemSite::GetQntyOnSalesOrder, &CItemSite::SetQntyOnSalesOrder},
    {&CItemSite::GetQntyOnPendingTransfers, &CItemSite::SetQntyOnPendingTransfers},
    {&CItemSite::GetQntyToBeBuiltByPendingBuildTxns,
     &CItemSite::SetQntyToBeBuiltByPendingBuildTxns},
    {&CItemSite::GetQntyRequiredByPendingBuildTxns, &CItemSite::SetQntyRequiredByPendingBuildTxns},
};

// A new record starts with blank quantities. They become zero here, because MergeAtSite skips what
// is zero in the source and would leave them blank.
bool Begin(CItemSite& made, int item, int site) {
    for (const auto& quantity : quantities) (made.*quantity.set)(ItemAmounts::zeroQuantity, {});
    made.SetReorderLevel(refBalEmptyQty);
    made.SetAssemblyBuildPoint(refBalEmptyQty);
    made.SetReorderInventoryQnty(refBalEmptyQty);
    made.SetReorderAssemblyQnty(refBalEmptyQty);
    // The braces are evaluated from left to right, so both numbers are set before the name is made
    // from them.
    return AllTaken({made.SetItemId(item), made.SetSiteId(site), made.SetDataBeforeValidate()});
}

// The survivor's reorder settings and bins stay its own.
bool MergeAtSite(CItemSite& source, int survivor) {
    const std::unique_ptr<CItemSite> target(CreateItemSiteFromIDs(survivor, source.GetSiteId()));
    if (!target) return CItemSite::Succeeded(Refuse(Refusal::notMerged));
    const ElementWriteLock lock(*target);
    if (!lock) return CItemSite::Succeeded(ExplainRefusedLock());
    if (target->IsNew() && !Begin(*target, survivor, source.GetSiteId())) return false;
    for (const auto& [get, set] : quantities) {
        const BalType moved = (source.*get)();
        // With 5 at the source and 7 at the survivor, the survivor gets 12.
        if (moved.IsNonZero()) (*target.*set)(BalAdd((*target.*get)(), moved), {});
    }
    // A new target needs its user fields saved too, since they hold its item, site and name.
    return source.DeleteElement(true) && target->WriteToDisk(writeUserFields | writeInternalFields);
}

}  // namespace

bool CItemSite::MergeItemAcrossSites(const CItem& merged, const CItem& survivor) {
    if (!PrefGetPrefHandleRef()->GetMultiSite()) return true;
    EdListTag* list = GetItemSiteListPtr();
    // From here on there is no early return, so the lock on the list is released whatever happens.
    if (!EdListLockList(nullptr, list)) return Succeeded(ExplainRefusedLock());
    DBMgr::DMTransactionHelper transaction;
    std::vector<int> itemSites;
    bool isMerged =
        Succeeded(transaction.GetStatus()) && Succeeded(GetNaming(*list, merged, itemSites));
    // The numbers were gathered beforehand, as the merge deletes records from the list. After a
    // failure the remaining ones are passed over and nothing is committed.
    for (const int recNum : itemSites) {
        CItemSite source(recNum, featurePlain);
        isMerged = isMerged && MergeAtSite(source, survivor.GetRecNum());
    }
    isMerged = isMerged && Succeeded(transaction.Commit());
    EdListReleaseLockList(list);
    return isMerged;
}

// Opens no transaction of its own. It stops at the first record that can't be deleted, and the
// caller's transaction has to cover those already gone.
Util::Status DeleteItemSitesForItem(const CItem& item) {
    std::vector<int> itemSites;
    const Util::Status status = GetNaming(*GetItemSiteListPtr(), item, itemSites);
    for (const int recNum : itemSites) {
        if (!CItemSite(recNum, featurePlain).DeleteElement()) {
            return CItemSite::GetLastFailure(Refusal::notDeleted);
        }
    }
    return status;
}
