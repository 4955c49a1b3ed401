/*
 * Answers how many of some items are at some sites, either from the item and item site records,
 * which hold the present, or by adding up transaction lines as of a day. GetItemSitesInfo picks
 * the source from the date and the caller's flag. One table of member pointers ties each flag of a
 * request to its answer and its sources, and the functions that fill in quantities loop over it.
 * ReadTotals adds up the same lines, but into a sorted vector for the cache.
 */
#include "lists/sites/itemsitedatamgr.h"

#include <algorithm>
#include <set>

#include "lists/items/el_citem.h"
#include "lists/sites/el_citem_site.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/read_transaction.h"
#include "platform/rollbook/session.h"

using Mgr = CItemSiteDataMgr;

namespace {

using Need = ItemSiteDataNeedType;
using Data = ItemSiteDataType;

// Each quantity: how it is asked for, where it is answered, and its three sources.
constexpr struct {
    // A quantity without a row in this table would stay blank whichever source answers, since
    // nothing else here fills one in.
    bool Need::*isWanted;
    BalType Data::*answer;
    std::int64_t PlacedQuantities::*ofLines;
    BalType (CItemSite::*ofItemSite)() const;
    BalType (CItem::*ofItem)() const;
} quantities[] = {
    {&Need::bQntyOnHand, &Data::qntyOnHand, &PlacedQuantities::onHand, &CItemSite::GetQntyOnHand,
     &CItem::GetQtyOnHand},
    {&Need::bQntyOnPurchaseOrder, &Data::qntyOnPurchaseOrder, &PlacedQuantities::onPurchaseOrder,
     &CItemSite::GetQntyOnPurchaseOrder, &CItem::GetQtyOnOrder},
    {&Need::bQntyOnSalesOrder, &Data::qntyOnSalesOrder, &PlacedQuantities::onSalesOrder,
     &CItemSite::GetQntyOnSalesOrder, &CItem::GetQtyOnSalesOrder},
    {&Need::bQntyRequiredByPendingBuildTxns, &Data::qntyRequiredByPendingBuildTxns,
     &PlacedQuantities::requiredByBuilds, &CItemSite::GetQntyRequiredByPendingBuildTxns,
     &CItem::GetQtyRequiredByPendingBuildTxns},
    {&Need::bQntyToBeBuiltByPendingBuildTxns, &Data::qntyToBeBuiltByPendingBuildTxns,
     &PlacedQuantities::toBeBuilt, &CItemSite::GetQntyToBeBuiltByPendingBuildTxns,
     &CItem::GetQtyToBeBuiltByPendingBuildTxns},
};

// A blank answer can't simply be added to, so the first line replaces it and later ones are added.
// Lines of 5 and then -2 units take the answer from blank to 5 to 3. A wanted quantity whose lines
// have 0 units becomes zero, so blank still means that it wasn't asked for.
void Add(Data& sum, const PlacedQuantities& lines, const Need& need) {
    static const BalType zero = BalType::FromUnits(0, BalType::quantity);
    for (const auto& quantity : quantities) {
        if (!(need.*quantity.isWanted)) continue;
        BalType& answer = sum.*quantity.answer;
        const std::int64_t units = lines.*quantity.ofLines;
        const BalType added = units == 0 ? zero : BalType::FromUnits(units, BalType::quantity);
        answer = answer.IsBlank() ? added : BalAdd(answer, added);
    }
}

// A number without a header, or with one marked as deleted, counts as not listed. The caller then
// passes over it without an error.
bool IsListed(EdListTag* list, int recNum) {
    const EdListItemHdrTag* header = EdListGetElementHeader(list, recNum);
    return header && !header->GetDeleted();
}

Data TotalsOf(const CItem& item, const Need& need) {
    Data totals;
    for (const auto& quantity : quantities) {
        if (need.*quantity.isWanted) totals.*quantity.answer = (item.*quantity.ofItem)();
    }
    return totals;
}

}  // namespace

Util::Status Mgr::GetItemSitesInfo(const Need& need, const std::vector<int>& items,
                                   const std::vector<int>& sites, const DateType32& date,
                                   ItemSiteMap& found, unsigned char addsUpLines, bool byBin) {
    const auto isWanted = [&](const auto& quantity) { return need.*quantity.isWanted; };
    // This returns before the map is cleared, so a request for nothing leaves `found` as it was.
    if (std::ranges::none_of(quantities, isWanted)) return {};
    found.clear();
    // No line can be as early as this, so an empty map and success are the whole answer.
    if (date < GetEarliestTransDate()) return {};
    // The comparison is strict, as the day of the latest transaction already is the present. If
    // that is the 10th, a request for the 9th adds up lines, and one for the 10th or 11th reads
    // the records. `byBin` matters only on the first of these ways.
    if (addsUpLines || date < GetLatestTransDate()) {
        return GetItemSitesInfoFromComputedColumnHelper(need, items, sites, date, found, byBin);
    }

    // Held until the function returns, so the cache, the lists and the records are all read within
    // it.
    const DBMgr::ReadTransaction reading;
    // This has to come before the item sites are asked, because the cache may answer for them.
    Refresh();
    for (EdListTag* list : {GetItemListPtr(), GetSiteListPtr(), GetItemSiteListPtr()}) {
        if (const Util::Status status = EdListRefreshList(list); status.Failed()) return status;
    }
    if (sites.size() == 1) {
        std::unordered_map<int, int> itemSites;
        GetItemSiteIDsBySite(sites.front(), itemSites);
        for (const auto& [item, itemSite] : itemSites) InsertItemSiteInfo(itemSite, need, found);
        return {};
    }
    for (const int item : items) {
        if (!IsListed(GetItemListPtr(), item)) continue;
        // Without sites the loop below has no rounds, so an item gets either this one entry or
        // those of its sites.
        if (sites.empty()) {
            found.emplace(GetItemSiteKeyFromIds(item, 0),
                          TotalsOf(CItem(item, featurePlain), need));
        }
        for (const int site : sites) {
            if (!IsListed(GetSiteListPtr(), site)) continue;
            InsertItemSiteInfo(GetItemSiteIDByItemAndSite(item, site), need, found);
        }
    }
    return {};
}

// Number 0 stands for a pair without an item site and adds nothing. The key comes from the record
// itself, and emplace leaves an entry that is already there alone, so an item or site given twice
// does no harm.
void Mgr::InsertItemSiteInfo(int recNum, const Need& need, ItemSiteMap& found) {
    if (recNum == 0) return;
    const CItemSite itemSite(recNum, featurePlain);
    Data there;
    for (const auto& quantity : quantities) {
        if (need.*quantity.isWanted) there.*quantity.answer = (itemSite.*quantity.ofItemSite)();
    }
    found.emplace(GetItemSiteKeyFromIds(itemSite.GetItemId(), itemSite.GetSiteId()), there);
}

Util::Status Mgr::GetItemSitesInfoFromComputedColumn(const Need& need,
                                                     const std::vector<int>& items,
                                                     const std::vector<int>& sites,
                                                     const DateType32& date, ItemSiteMap& found) {
    return GetItemSitesInfo(need, items, sites, date, found, true, false);
}

Util::Status Mgr::GetItemSitesInfoFromComputedColumnHelper(const Need& need,
                                                           const std::vector<int>& items,
                                                           const std::vector<int>& sites,
                                                           const DateType32& date,
                                                           ItemSiteMap& found, bool byBin) {
    // The sets also drop repeats: items 7 and 7 make a set of one, and only the history of item 7
    // is read. Items 7 and 9 make two, so the lines of every item are read and `add` picks out
    // those wanted.
    const std::set<int> wantedItems(items.begin(), items.end());
    const std::set<int> wantedSites(sites.begin(), sites.end());
    const auto add = [&](const PlacedQuantities& lines) {
        const int site = byBin ? lines.place.bin : lines.place.site;
        if ((items.empty() || wantedItems.contains(lines.item)) &&
            (sites.empty() || wantedSites.contains(site))) {
            Add(found[GetItemSiteKeyFromIds(lines.item, site)], lines, need);
        }
    };
    const Util::Status status =
        ItemHistForEachPlace(wantedItems.size() == 1 ? items.front() : everyItem, date, add);
    if (status.Failed()) found.clear();
    return status;
}

// The search goes back only among the entries of the last item, so the lines have to come item by
// item in ascending order. With sites 3 and 8 there, site 5 passes 8, stops at 3 and goes in
// between. After a failure `totals` may be half filled, and the caller must look at the status.
Util::Status Mgr::ReadTotals(int item, Entries& totals) {
    totals.clear();
    // An entry's place is among those of the last item, and nearly always at the very end.
    const auto at = [&](int itemId, int siteId) -> Data& {
        auto next = totals.end();
        while (next != totals.begin() && next[-1].itemId == itemId && next[-1].siteId >= siteId) {
            if ((--next)->siteId == siteId) return next->quantities;
        }
        return totals.insert(next, {itemId, siteId})->quantities;
    };
    return ItemHistForEachPlace(item, endOfHistory, [&](const PlacedQuantities& lines) {
        Add(at(lines.item, lines.place.site), lines, everyQuantity);
        // `at` is called afresh because an insertion can move the entries. Four units in bin 12 of
        // site 3 count as 4 under site 3 and as 4 under 12.
        if (lines.place.bin != 0) Add(at(lines.item, lines.place.bin), lines, everyQuantity);
    });
}
