/*
 * Adds up the item history by item and site: GetItemSitesInfo reads the places of each item once,
 * and Add sums the wanted quantities of the matching places into one map entry for each pair.
 */
#include "lists/sites/item_site_data_mgr.h"

namespace {

using Data = CItemSiteDataMgr::ItemSiteDataType;

void Add(Data& sum, const ItemHistEntryType& stock,
         const CItemSiteDataMgr::ItemSiteDataNeedType& need) {
    if (need.bQntyOnHand) BalAddPtr(&sum.qntyOnHand, stock.onHand);
    if (need.bQntyOnPurchaseOrder) BalAddPtr(&sum.qntyOnPurchaseOrder, stock.onPurchaseOrder);
    if (need.bQntyOnSalesOrder) BalAddPtr(&sum.qntyOnSalesOrder, stock.onSalesOrder);
    if (need.bQntyRequiredByPendingBuildTxns) {
        BalAddPtr(&sum.qntyRequiredByPendingBuildTxns, stock.requiredByBuilds);
    }
    if (need.bQntyToBeBuiltByPendingBuildTxns) {
        BalAddPtr(&sum.qntyToBeBuiltByPendingBuildTxns, stock.toBeBuilt);
    }
}

}  // namespace

Util::Status CItemSiteDataMgr::GetItemSitesInfo(const ItemSiteDataNeedType& need,
                                                const std::vector<int>& items,
                                                const std::vector<int>& sites,
                                                const DateType32& date, ItemSiteMap& found) {
    using namespace OvEnumerations;
    found.clear();
    for (const int item : items) {
        StockByPlace places;
        const Util::Status status =
            ItemHistRead(ElementRef(EL_ITEM, item), ElementRef(EL_ACCNT), date, places);
        // Stops at the first failure; what earlier items added stays in the map.
        if (status.Failed()) return status;
        for (const int site : sites) {
            for (const auto& [place, stock] : places) {
                // Stock at site 3 in bin 7 counts for 3 and also for 7. The test for 0 keeps a
                // place whose bin is 0 from counting as site 0. A site listed twice is added
                // twice.
                if (place.site != site && (site == 0 || place.bin != site)) continue;
                Add(found[GetItemSiteKeyFromIds(item, site)], stock, need);
            }
        }
    }
    return {};
}
