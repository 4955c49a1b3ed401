// How many of some items there are at some sites on a day, and how many are expected there. What
// there is now stands in the item sites; for an earlier day the lines of the transactions are added
// up. A site counts with its bins, and each bin also on its own.
//
// The application's data settings can switch on a cache of the present quantities, which is made
// with one query and then answers in the place of the item sites' records:
//
//     [debugging]
//     itemsitecacheenabled=1
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "platform/entrymill/item_history.h"

struct ItemSiteDataNeedType {
    bool bQntyOnHand = false;
    bool bQntyOnPurchaseOrder = false;
    bool bQntyOnSalesOrder = false;
    bool bQntyRequiredByPendingBuildTxns = false;
    bool bQntyToBeBuiltByPendingBuildTxns = false;
};
inline constexpr ItemSiteDataNeedType everyQuantity{true, true, true, true, true};

// What wasn't asked for stays blank.
struct ItemSiteDataType {
    BalType qntyOnHand = ItemHistEntryType::none;
    BalType qntyOnPurchaseOrder = ItemHistEntryType::none;
    BalType qntyOnSalesOrder = ItemHistEntryType::none;
    BalType qntyRequiredByPendingBuildTxns = ItemHistEntryType::none;
    BalType qntyToBeBuiltByPendingBuildTxns = ItemHistEntryType::none;
};

class CItemSiteDataMgr {
  public:
    using ItemSiteDataNeedType = ::ItemSiteDataNeedType;
    using ItemSiteDataType = ::ItemSiteDataType;
    using ItemSiteMap = std::unordered_map<std::uint64_t, ItemSiteDataType>;

    // A bin's own entry has the bin as its `siteId`.
    struct CachedItemSiteDataType {
        int itemId = 0;
        int siteId = 0;
        int subSiteId = 0;
        ItemSiteDataType quantities = {};
    };
    using Entries = std::vector<CachedItemSiteDataType>;

    virtual ~CItemSiteDataMgr() = default;

    static std::uint64_t GetItemSiteKeyFromIds(int item, int site) {
        return static_cast<std::uint64_t>(item) << 32 | static_cast<std::uint32_t>(site);
    }
    static void GetIdsFromItemSiteKey(std::uint64_t key, int& item, int& site) {
        item = static_cast<int>(key >> 32);
        site = static_cast<int>(key);
    }

    // -- Queries

    // For a day before the latest transaction, or when `addsUpLines` says so, this is the helper
    // below. Otherwise it has an entry for each pair with an item site. With one site those are all
    // of its items, whichever were asked for; with none the items' totals stand under site 0.
    static Util::Status GetItemSitesInfo(const ItemSiteDataNeedType& need,
                                         const std::vector<int>& items,
                                         const std::vector<int>& sites, const DateType32& date,
                                         ItemSiteMap& found, unsigned char addsUpLines = false,
                                         bool byBin = false);
    // Adds up the lines, by site, whatever the day.
    static Util::Status GetItemSitesInfoFromComputedColumn(const ItemSiteDataNeedType& need,
                                                           const std::vector<int>& items,
                                                           const std::vector<int>& sites,
                                                           const DateType32& date,
                                                           ItemSiteMap& found);
    // Adds to `found` each pair that has lines up to the day; after a failure it is empty. No items
    // are all items, no sites all sites, and site 0 has the lines that name none. With `byBin` all
    // of that holds for bins instead.
    static Util::Status GetItemSitesInfoFromComputedColumnHelper(const ItemSiteDataNeedType& need,
                                                                 const std::vector<int>& items,
                                                                 const std::vector<int>& sites,
                                                                 const DateType32& date,
                                                                 ItemSiteMap& found, bool byBin);
    // What all lines of an item, or of `everyItem`, add up to, as the cache would hold it.
    static Util::Status ReadTotals(int item, Entries& totals);

    // -- The cache

    // Reads the switch, and makes the cache anew if it is on. When that fails, it stays off.
    static void Refresh();
    static bool ItemSiteCacheEnabled() { return bItemSiteCacheEnabled; }
    static bool ItemSiteCompare(const CachedItemSiteDataType& a, const CachedItemSiteDataType& b);

    // These don't look at the switch. A pair that isn't there has blank quantities.
    static bool ItemSiteExists(int item, int site);
    static BalType GetQntyOnHand(int item, int site);
    static BalType GetQntyOnPurchaseOrder(int item, int site);
    static BalType GetQntyOnSalesOrder(int item, int site);
    static BalType GetQntyRequiredByPendingBuildTxns(int item, int site);
    static BalType GetQntyToBeBuiltByPendingBuildTxns(int item, int site);

    static void UpdateQntyOnHand(int item, int site, BalType quantity);
    static void UpdateQntyOnPurchaseOrder(int item, int site, BalType quantity);
    static void UpdateQntyOnSalesOrder(int item, int site, BalType quantity);
    static void UpdateQntyRequiredByPendingBuildTxns(int item, int site, BalType quantity);
    static void UpdateQntyToBeBuiltByPendingBuildTxns(int item, int site, BalType quantity);
    // Puts the item's totals in the place of all that the cache has of it.
    static void UpdateItem(int item, const Entries& totals);

  private:
    class Watcher;

    static void InsertItemSiteInfo(int itemSite, const ItemSiteDataNeedType& need,
                                   ItemSiteMap& found);
    // Where the pair stands, or would stand.
    static Entries::iterator Find(int item, int site);
    static ItemSiteDataType Get(int item, int site);
    static ItemSiteDataType& GetOrAdd(int item, int site);

    static bool bItemSiteCacheEnabled;
    static Entries itemSiteCache;  // in the order of ItemSiteCompare
    static Watcher watcher;
};
