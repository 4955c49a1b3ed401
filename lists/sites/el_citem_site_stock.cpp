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

Util::Status Written(CItemSite& itemSite, int fields) {
    return itemSite.WriteToDisk(fields) ? Util::Status()
                                        : Util::Status(Result::fail, CItemSite::LastFailure());
}

Util::Status FollowLines(const CItem& item) {
    CItemSiteDataMgr::Entries totals;
    Util::Status status = CItemSiteDataMgr::ReadTotals(item.GetRecNum(), totals);
    if (status.Failed()) return status;
    if (CItemSiteDataMgr::ItemSiteCacheEnabled()) {
        CItemSiteDataMgr::UpdateItem(item.GetRecNum(), totals);
    }
    std::map<int, ItemSiteDataType> unwritten;  // by site
    for (const auto& total : totals) unwritten.emplace(total.siteId, total.quantities);

    std::vector<int> itemSites;
    status = GetNaming(*GetItemSiteListPtr(), item, itemSites);
    for (const int recNum : itemSites) {
        CItemSite itemSite(recNum, featurePlain);
        const auto there = unwritten.extract(itemSite.GetSiteId());
        if (status.Succeeded() &&
            itemSite.SetQuantities(there ? there.mapped() : ItemSiteDataType())) {
            status = Written(itemSite, writeInternalFields);
        }
    }
    for (const auto& [site, quantities] : unwritten) {
        if (status.Failed() || site == 0) continue;
        CItemSite itemSite(newRecNum, featurePlain);
        if (!AllTaken({itemSite.SetItemId(item.GetRecNum()), itemSite.SetSiteId(site),
                       itemSite.SetDataBeforeValidate()})) {
            return Util::Status(Result::fail, CItemSite::LastFailure());
        }
        itemSite.SetQuantities(quantities);
        status = Written(itemSite, writeUserFields | writeInternalFields);
    }
    return status;
}

class SiteStockKeeper final : Approve<ApproveDataStock> {
    void OnApprove(Util::Status& status, const ApproveDataStock* touched) override {
        using namespace OvEnumerations;
        for (const EdListTypeType type : {EL_SITE, EL_ITEM, EL_ITEM_SITE}) {
            EdListTag* list = EdListTypeToList(type);
            if (!list || !list->GetCache()) return;
            status = EdListRefreshList(list);
            // Most companies have no sites.
            if (status.Failed() || GetSiteListPtr()->GetFileCount() == 0) return;
        }
        for (const int recNum : touched->m_items) {
            if (status.Failed() || !EdListGetElementHeader(GetItemListPtr(), recNum)) continue;
            const CItem item(recNum, featurePlain);
            if (item.IsInventoryOrAssembly() && !item.GetDeleted()) status = FollowLines(item);
        }
    }
} siteStockKeeper;

}  // namespace

Util::Status CItemSite::MergeSiteAcrossItems(const CSite& merged, const CSite& survivor) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = EdListRefreshList(GetItemSiteListPtr());
    std::unordered_map<int, int> itemSites;
    GetItemSiteIDsBySite(merged.GetRecNum(), itemSites);
    for (const auto& [item, recNum] : itemSites) {
        if (status.Failed()) break;
        CItemSite source(recNum, featurePlain);
        CItemSite target(GetItemSiteIDByItemAndSite(item, survivor.GetRecNum()), featurePlain);
        if (target.IsNew()) {
            FailSaveOnRefusal(
                {source.SetSiteId(survivor.GetRecNum()), source.SetDataBeforeValidate()});
            status = Written(source, writeUserFields);
            continue;
        }
        target.SetQntyOnPendingTransfers(
            BalAdd(target.GetQntyOnPendingTransfers(), source.GetQntyOnPendingTransfers()));
        status = Written(target, writeInternalFields);
    }
    if (status.Succeeded()) status = DeleteItemSitesForSite(merged);
    return status.Succeeded() ? transaction.Commit() : status;
}
