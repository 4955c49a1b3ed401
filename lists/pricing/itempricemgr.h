// The prices of one item under the price levels, or its rates under the billing rate levels. A
// manager is made for one operation: it is read from the company file, asked or changed, and
// written back. What it writes reaches the file whole or not at all.
#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "lists/pricing/price_level_table.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/types.h"

class IDBManager;
struct UpdateInfoTag;

struct ItemPrice {
    int recNum = 0;  // of the level
    BalType amount = noPrice;

    bool operator==(const ItemPrice&) const = default;
};

class ItemPriceMgr {
  public:
    explicit ItemPriceMgr(OvEnumerations::EdListTypeType levels) : m_levels(levels) {}
    virtual ~ItemPriceMgr() = default;

    // The same prices in the same order.
    bool operator==(const ItemPriceMgr& other) const { return m_prices == other.m_prices; }

    // Get and Remove fail for a level that has no price here.
    ResultCode Get(int level, BalType& price) const;
    ResultCode Set(int level, const BalType& price);
    ResultCode Remove(int level);
    bool Contains(int level) const { return FindIndex(level) >= 0; }

    // Stored prices are added to those that the manager has; stored rates replace them, and an
    // item without any rates counts as a failure.
    bool ReadFromDisk(int item);
    // Adds the stored prices or rates. An item without any is no failure here.
    Util::Status Read(int item);
    // The manager's prices become all that the item has.
    [[nodiscard]] bool WriteToDisk(int item) const;
    [[nodiscard]] bool RemoveFromDisk(int item) const;
    // Sets the item's stored price under one level, or removes it, and leaves its others as they
    // are, as it does those that the manager holds.
    Util::Status ChangeOnDisk(int item, int level, const std::optional<BalType>& price) const;

    // Of one level, for all items. Reading sets the rows' CustomPrice and no more.
    [[nodiscard]] bool RemovePriceLevelData(int level) const;
    bool ReadPriceLevelTable(int level, PriceLevelTable* table) const;
    [[nodiscard]] bool WritePriceLevelTable(int level, const PriceLevelTable* table) const;
    [[nodiscard]] bool RemoveBillingRateData(int level) const {
        return RemovePriceLevelData(level);
    }
    bool ReadBillingRateLevelTable(int level, PriceLevelTable* table) const {
        return ReadPriceLevelTable(level, table);
    }
    [[nodiscard]] bool WriteBillingRateLevelTable(int level, const PriceLevelTable* table) const {
        return WritePriceLevelTable(level, table);
    }

    // For managers of price levels.
    bool ReadPriceLevelItemByItem(int item) { return ReadFromDisk(item); }
    bool ReadPriceLevelItemByLevel(int level, PriceLevelTable* table) const {
        return ReadPriceLevelTable(level, table);
    }
    [[nodiscard]] bool WriteToPriceLevelItem(int item) const { return WriteToDisk(item); }

    // 0 and false also when the file can't be read.
    static int GetPriceLevelItemCountByItem(int item);
    static bool ItemHasPriceLevelData(int item) { return GetPriceLevelItemCountByItem(item) != 0; }
    static bool ItemHasBillingRateData(int item);

    // Of the records in which older files kept an item's prices: the number of their file, and the
    // item's record, which replaces what the manager has.
    int GetStorageKey() const;
    bool ReadPriceLevelBLOBFromDisk(int item);
    // Brings those records of a file of that version to their last form.
    static bool UpdateItemPriceMgr(unsigned long version, UpdateInfoTag*, IDBManager*);

    // For callers that hold an item's prices in an array of their own. There is none for a count
    // below 1; the second function also releases the array that they had.
    static ItemPrice* AllocArray(int count);
    static void* AutoAllocArray(int count, void* old);

  protected:
    // -1 for a level that has no price here.
    int FindIndex(int level) const;
    ResultCode Add(const ItemPrice& price);
    static void CopyElements(const ItemPrice* source, ItemPrice* destination, int count) {
        std::copy_n(source, std::max(count, 0), destination);
    }

  private:
    Util::Status Write(int item) const;

    std::vector<ItemPrice> m_prices;  // in the order in which they were added
    OvEnumerations::EdListTypeType m_levels;
};
