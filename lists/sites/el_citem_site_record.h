// The data of one item at one site: its record, as the company file holds it, and its row in the
// list cache.
#pragma once

#include <cstdint>

#include "frame/record_operations.h"
#include "platform/basekit/quantities.h"

struct ItemSiteType {
    static constexpr BalType blankQuantity{BalType::blank | BalType::quantity, {}};

    void Clear() { *this = {}; }

    std::uint8_t deleted = 0;
    std::uint8_t reserved1 = 0;
    std::uint8_t hidden = 0;
    std::uint8_t reserved2 = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved3[3] = {};
    std::int32_t timeStamp = 0;
    std::int32_t reserved4 = 0;
    char listIdent[65] = {};
    char externalIdent[65] = {};
    char reserved5[2] = {};
    std::int32_t modTimeStamp = 0;
    char name[63] = {};  // see FormatItemSiteKey
    char reserved6 = 0;
    std::int32_t transactionCount = 0;

    // These follow the transactions.
    BalType onHand = blankQuantity;
    BalType onPurchaseOrder = blankQuantity;
    BalType onSalesOrder = blankQuantity;
    BalType onPendingTransfers = blankQuantity;
    BalType toBeBuilt = blankQuantity;
    BalType requiredByBuilds = blankQuantity;
    // When to order a part or to build an assembly, and up to how many.
    BalType reorderLevel = refBalEmptyQty;
    BalType buildPoint = refBalEmptyQty;
    BalType reorderInventory = refBalEmptyQty;
    BalType reorderAssembly = refBalEmptyQty;
    char reserved7[2] = {};

    std::int32_t item = 0;
    std::int32_t site = 0;
    std::int32_t purchaseBin = 0;
    std::int32_t salesBin = 0;
};
static_assert(offsetof(ItemSiteType, name) == 152 && offsetof(ItemSiteType, onHand) == 220 &&
              offsetof(ItemSiteType, item) == 312);
using RefCountedItemSiteType = RefCountedRecord<ItemSiteType>;

struct ItemSiteRow {
    EdListItemHdrTag header;
    std::int32_t site;
    std::int32_t item;
    BalType onHand, onPurchaseOrder, onSalesOrder, onPendingTransfers, toBeBuilt, requiredByBuilds;
    BalType reorderLevel, buildPoint, reorderInventory, reorderAssembly;
    char name[63];
    char externalIdent[65];
    std::int32_t purchaseBin;
    std::int32_t salesBin;
};
static_assert(offsetof(ItemSiteRow, name) == 130 && sizeof(ItemSiteRow) == 272);
