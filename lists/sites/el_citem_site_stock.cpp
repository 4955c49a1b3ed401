// An item site's quantities are the sums of the lines that name its item and its site or bin
// (platform/entrymill/item_history.h). They are written with every transaction that changes them,
// and a pair that gets its first line gets its item site.
#include <map>

#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/sites/el_csite.h"
#include "lists/sites/el_item_site.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/session.h"

namespace {

// Turns the yes or no of WriteToDisk into a status that carries the reason of the failure.
Util::Status Written(CItemSite& itemSite, int fields) {
    return itemSite.WriteToDisk(fields) ? Util::Status()
                                        : Util::Status(Result::fail, CItemSite::LastFailure());
}

using QuantitiesBySite = std::map<int, ItemSiteDataType>;

// Of all lines. An item site without any has none.
Util::Status ReadAll(const CItem& item, QuantitiesBySite& sites) {
    CItemSiteDataMgr::Entries totals;
    Util::Status status = CItemSiteDataMgr::ReadTotals(item.GetRecNum(), totals);
    if (status.Failed()) return status;
    if (CItemSiteDataMgr::ItemSiteCacheEnabled()) {
        // The cache gets the same totals that go into the records, so the two agree.
        CItemSiteDataMgr::UpdateItem(item.GetRecNum(), totals);
    }
    for (const auto& total : totals) sites.emplace(total.siteId, total.quantities);
    std::vector<int> itemSites;
    status = GetNaming(*GetItemSiteListPtr(), item, itemSites);
    // Adds the sites that have a record but no lines, with empty quantities, so that old numbers
    // are cleared. With lines at sites 1 and 2 and records at 2 and 3, the map has all three, and
    // only 3 is empty.
    for (const int recNum : itemSites)
        sites.try_emplace(CItemSite(recNum, featurePlain).GetSiteId());
    return status;
}

// What is kept, with what the lines add to it.
QuantitiesBySite AddUp(int item, const StockByPlace& added) {
    // Runs only while the cache is off, so the getters below give what the records hold.
    QuantitiesBySite sites;
    for (const auto& [place, there] : added) {
        // A line counts for its site and also for its bin, each of which has its own item site. 0
        // means that there is none.
        for (const int site : {place.site, place.bin}) {
            if (site == 0) continue;
            const auto [at, isFirst] = sites.try_emplace(site);
            ItemSiteDataType& sum = at->second;
            // The kept quantities are taken once for each site, and later places only add to them.
            // If 10 are kept and two places bring 3 and -2, the sum is 11.
            if (isFirst) {
                const CItemSite kept(GetItemSiteIDByItemAndSite(item, site), featurePlain);
                // These go by position: what builds require stands before what is to be built.
                sum = {kept.GetQntyOnHand(), kept.GetQntyOnPurchaseOrder(),
                       kept.GetQntyOnSalesOrder(), kept.GetQntyRequiredByPendingBuildTxns(),
                       kept.GetQntyToBeBuiltByPendingBuildTxns()};
            }
            BalAddPtr(&sum.qntyOnHand, there.onHand);
            BalAddPtr(&sum.qntyOnPurchaseOrder, there.onPurchaseOrder);
            BalAddPtr(&sum.qntyOnSalesOrder, there.onSalesOrder);
            BalAddPtr(&sum.qntyRequiredByPendingBuildTxns, there.requiredByBuilds);
            BalAddPtr(&sum.qntyToBeBuiltByPendingBuildTxns, there.toBeBuilt);
        }
    }
    return sites;
}

Util::Status FollowLines(const CItem& item, const ApproveDataStock::Item& lines) {
    Util::Status status;
    QuantitiesBySite sites;
    // Adding up is enough when only some lines changed. With the cache on everything is read
    // again, because the cache has to be brought up to date as well.
    if (lines.m_isWhole || CItemSiteDataMgr::ItemSiteCacheEnabled()) {
        status = ReadAll(item, sites);
    } else {
        sites = AddUp(item.GetRecNum(), lines.m_places);
    }
    for (const auto& [site, quantities] : sites) {
        if (status.Failed() || site == 0) continue;
        CItemSite itemSite(GetItemSiteIDByItemAndSite(item.GetRecNum(), site), featurePlain);
        const bool isNew = itemSite.IsNew();
        if (isNew && !AllTaken({itemSite.SetItemId(item.GetRecNum()), itemSite.SetSiteId(site),
                                itemSite.SetDataBeforeValidate()})) {
            return Util::Status(Result::fail, CItemSite::LastFailure());
        }
        // SetQuantities stands first so that it also runs for a new element, which is saved even
        // if its quantities are empty. Only a new one needs its user fields written.
        if (itemSite.SetQuantities(quantities) || isNew) {
            status = Written(itemSite, writeInternalFields | (isNew ? writeUserFields : 0));
        }
    }
    return status;
}

class SiteStockKeeper final : Approve<ApproveDataStock> {
    void OnApprove(Util::Status& status, const ApproveDataStock* changed) override {
        using namespace OvEnumerations;
        // The sites come first, so that a company without any leaves after one refresh. The lists
        // must be current because the item sites are looked up in them by name.
        for (const EdListTypeType type : {EL_SITE, EL_ITEM, EL_ITEM_SITE}) {
            EdListTag* list = EdListTypeToList(type);
            if (!list || !list->GetCache()) return;
            status = EdListRefreshList(list);
            // Most companies have no sites.
            if (status.Failed() || GetSiteListPtr()->GetFileCount() == 0) return;
        }
        for (const ApproveDataStock::Item& lines : changed->m_items) {
            if (status.Failed() || !EdListGetElementHeader(GetItemListPtr(), lines.m_item)) {
                continue;
            }
            const CItem item(lines.m_item, featurePlain);
            // Only inventory items and assemblies that aren't deleted get item sites here.
            if (item.IsInventoryOrAssembly() && !item.GetDeleted()) {
                status = FollowLines(item, lines);
            }
        }
    }
} siteStockKeeper;

}  // namespace

Util::Status CItemSite::MergeSiteAcrossItems(const CSite& merged, const CSite& survivor) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = EdListRefreshList(GetItemSiteListPtr());
    std::unordered_map<int, int> itemSites;
    // Gathered before anything is changed, since a new name moves a record within the order that
    // this walks through.
    GetItemSiteIDsBySite(merged.GetRecNum(), itemSites);
    for (const auto& [item, recNum] : itemSites) {
        if (status.Failed()) break;
        CItemSite source(recNum, featurePlain);
        CItemSite target(GetItemSiteIDByItemAndSite(item, survivor.GetRecNum()), featurePlain);
        // If the survivor has no record for the item, the source becomes it: when site 4 is merged
        // into 2, "4-7" turns into "2-7". Bins outside the survivor are cleared on the way.
        if (target.IsNew()) {
            FailSaveOnRefusal(
                {source.SetSiteId(survivor.GetRecNum()), source.SetDataBeforeValidate()});
            status = Written(source, writeUserFields);
            continue;
        }
        // Only this quantity is carried over, as the other five are written again from the lines.
        target.SetQntyOnPendingTransfers(
            BalAdd(target.GetQntyOnPendingTransfers(), source.GetQntyOnPendingTransfers()));
        status = Written(target, writeInternalFields);
    }
    // Comes after the loop, when the records that were handed to the survivor no longer name the
    // merged site.
    if (status.Succeeded()) status = DeleteItemSitesForSite(merged);
    return status.Succeeded() ? transaction.Commit() : status;
}
