// How many of some items there are at some sites on a day, and how many are expected there.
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

    static std::uint64_t GetItemSiteKeyFromIds(int item, int site) {
        return static_cast<std::uint64_t>(item) << 32 | static_cast<std::uint32_t>(site);
    }

    // One entry for each pair that has lines up to the day. A site counts with its bins, a bin can
    // be asked for too, and site 0 has the lines that name no site.
    static Util::Status GetItemSitesInfo(const ItemSiteDataNeedType& need,
                                         const std::vector<int>& items,
                                         const std::vector<int>& sites, const DateType32& date,
                                         ItemSiteMap& found);
};
