// The cache of the present quantities: a sorted vector, in which a look-up is a binary search.
#include <algorithm>
#include <tuple>

#include "frame/registry.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/choicebook/prefs.h"
#include "platform/filewarden/database.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/notifications.h"
#include "platform/toolbench/notify.h"
#include "platform/toolbench/settings_file.h"

using Mgr = CItemSiteDataMgr;

// What the cache holds may belong to another file, may never have reached this one, or may be older
// than another user's work; and without sites it wasn't made. The item sites' records then answer
// until the next Refresh.
class Mgr::Watcher final : CNotify<CNotifyDataSystemClosed>,
                           CNotify<DBMgr::CNotifyDataRolledBack>,
                           CNotify<CNotifyDataEdListElement>,
                           CNotify<CNotifyDataPrefsChanged> {
    void OnNotify(const CNotifyDataSystemClosed*) override {
        bItemSiteCacheEnabled = false;
        // Assigning a new vector lets go of the memory as well, which clear() would keep.
        itemSiteCache = Entries();
    }
    // The entries stay where they are, but nobody should read them until Refresh has replaced
    // them.
    void OnNotify(const DBMgr::CNotifyDataRolledBack*) override { bItemSiteCacheEnabled = false; }
    // Only changes from elsewhere switch the cache off; those made in this session leave it on.
    void OnNotify(const CNotifyDataEdListElement* change) override {
        if (change->m_isForeign && change->m_list == GetItemSiteListPtr()) {
            bItemSiteCacheEnabled = false;
        }
    }
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        if (change->m_hOldPrefs->GetMultiSite() != change->m_hNewPrefs->GetMultiSite()) {
            bItemSiteCacheEnabled = false;
        }
    }
};

bool Mgr::bItemSiteCacheEnabled = false;
Mgr::Entries Mgr::itemSiteCache;
// Defined after the two members it writes to, so it is destroyed before them.
Mgr::Watcher Mgr::watcher;

void Mgr::Refresh() {
    // Only the value 1 switches the cache on; a setting that isn't there counts as 0.
    bItemSiteCacheEnabled = UtilGetPrivateProfileInt("debugging", "itemsitecacheenabled", 0,
                                                     GetOVDataIniFileName()) == 1;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    if (!bItemSiteCacheEnabled || (!preferences.GetMultiSite() && !preferences.GetWasRSBOn())) {
        return;
    }
    // The totals are built aside and moved in only after success, so a failed reading never leaves
    // a half-made cache. The old size is a good guess at the new one and saves growing step by
    // step.
    Entries totals;
    totals.reserve(itemSiteCache.size());
    const Util::Status status = ReadTotals(everyItem, totals);
    // The failure is logged and not returned, as callers can go on without the cache.
    status.LogFailure();
    bItemSiteCacheEnabled = status.Succeeded();
    if (status.Succeeded()) itemSiteCache = std::move(totals);
}

// Item first, then site, then sub-site: (7, 3, 0) comes before (7, 12, 0), and that before (8, 1,
// 0). Every search below relies on this order, so each insertion has to keep it.
bool Mgr::ItemSiteCompare(const CachedItemSiteDataType& a, const CachedItemSiteDataType& b) {
    return std::tie(a.itemId, a.siteId, a.subSiteId) < std::tie(b.itemId, b.siteId, b.subSiteId);
}

// The result may be the end or the entry of another pair, so it must be checked before it is read
// as this one. The sub-site of the probe is 0, as it is in the entries that ReadTotals makes.
Mgr::Entries::iterator Mgr::Find(int item, int site) {
    return std::ranges::lower_bound(itemSiteCache, CachedItemSiteDataType{item, site},
                                    ItemSiteCompare);
}

bool Mgr::ItemSiteExists(int item, int site) {
    const auto entry = Find(item, site);
    return entry != itemSiteCache.end() && entry->itemId == item && entry->siteId == site;
}

ItemSiteDataType Mgr::Get(int item, int site) {
    return ItemSiteExists(item, site) ? Find(item, site)->quantities : ItemSiteDataType();
}

// A new pair goes in where Find points, which keeps the order: with sites 3 and 9 there, site 5
// goes in before 9. Its other quantities stay blank until they are set. The reference holds only
// until the next insertion.
ItemSiteDataType& Mgr::GetOrAdd(int item, int site) {
    const auto entry = Find(item, site);
    return (ItemSiteExists(item, site) ? entry : itemSiteCache.insert(entry, {item, site}))
        ->quantities;
}

BalType Mgr::GetQntyOnHand(int item, int site) { return Get(item, site).qntyOnHand; }
BalType Mgr::GetQntyOnPurchaseOrder(int item, int site) {
    return Get(item, site).qntyOnPurchaseOrder;
}
BalType Mgr::GetQntyOnSalesOrder(int item, int site) { return Get(item, site).qntyOnSalesOrder; }
BalType Mgr::GetQntyRequiredByPendingBuildTxns(int item, int site) {
    return Get(item, site).qntyRequiredByPendingBuildTxns;
}
BalType Mgr::GetQntyToBeBuiltByPendingBuildTxns(int item, int site) {
    return Get(item, site).qntyToBeBuiltByPendingBuildTxns;
}

// This and the setters below replace the quantity and don't add to it, so the caller passes the
// new total.
void Mgr::UpdateQntyOnHand(int item, int site, BalType quantity) {
    GetOrAdd(item, site).qntyOnHand = quantity;
}
void Mgr::UpdateQntyOnPurchaseOrder(int item, int site, BalType quantity) {
    GetOrAdd(item, site).qntyOnPurchaseOrder = quantity;
}
void Mgr::UpdateQntyOnSalesOrder(int item, int site, BalType quantity) {
    GetOrAdd(item, site).qntyOnSalesOrder = quantity;
}
void Mgr::UpdateQntyRequiredByPendingBuildTxns(int item, int site, BalType quantity) {
    GetOrAdd(item, site).qntyRequiredByPendingBuildTxns = quantity;
}
void Mgr::UpdateQntyToBeBuiltByPendingBuildTxns(int item, int site, BalType quantity) {
    GetOrAdd(item, site).qntyToBeBuiltByPendingBuildTxns = quantity;
}

// `totals` must be of this item alone and in the cache's order, as ReadTotals gives them for one
// item. Searching by item alone works because the item comes first in that order.
void Mgr::UpdateItem(int item, const Entries& totals) {
    const auto old =
        std::ranges::equal_range(itemSiteCache, item, {}, &CachedItemSiteDataType::itemId);
    // Mostly the places are the same as before, and nothing else has to move.
    if (old.size() == totals.size()) {
        // Whole entries are copied, sites included, so this is right even if the item has moved to
        // other sites but has as many as before.
        std::ranges::copy(totals, old.begin());
    } else {
        // erase returns the place after what it took out, which is where the new entries belong.
        // An item that wasn't there has an empty range at its right place, and empty totals just
        // remove the item.
        itemSiteCache.insert(itemSiteCache.erase(old.begin(), old.end()), totals.begin(),
                             totals.end());
    }
}
