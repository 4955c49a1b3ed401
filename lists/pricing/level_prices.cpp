/*
 * Moves prices between the company file and tables of rows, and calculates a raised price. A row
 * carries the stored price beside the current one, and the difference between them decides what
 * WriteChanged writes. PrepareToTakeBack relies on this: it sets both prices of each row so that a
 * later WriteChanged restores the old ones.
 */
#include "lists/pricing/level_prices.h"

#include "lists/items/el_citem.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/units/el_cunit.h"
#include "platform/basekit/bal_math.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/ulist.h"

namespace LevelPrices {

BalType Raise(const BalType& price, const BalType& percentage) {
    BalType change = percentage;
    Bal2Percent(change);
    // A blank price counts as zero but keeps its percentage flag. For a price of 20 and a
    // percentage of -10 the result is 20 * (100 - 10) / 100 = 18.
    const BalType base =
        price.IsBlank() ? BalType::FromUnits(0, price.flags & BalType::percentage) : price;
    return BalScale(Bal2Qnty(base), BalAdd(BalType_HUNDRED_PCT, change), BalType_HUNDRED_PCT);
}

UList<short> MakeItemViews(short lastType) {
    UList<short> views;
    // A last type of 2 gives the views 1, 2 and 3.
    for (short type = 0; type <= lastType; ++type) views.Add(type + 1);
    return views;
}

BalType GetCost(const CItem& item) {
    return item.GetIsPassedThru() || item.Has(ItemKind::stock) ? item.GetUnitCost() : noPrice;
}

void FillRow(PriceLevelTableRow& row, int recNum, const BalType& stored) {
    const CItem item(recNum, featurePlain);
    char name[256] = "";
    row.Reset();
    row.ItemRecNum = recNum;
    row.ItemName = item.GetQualifiedName(name);
    row.Cost = GetCost(item);
    row.Price = item.GetSalesPrice();
    if (const CUnit& set = item.GetUnitSet(); set.IsValid()) {
        row.UnitAbbrev = CUnit(set.GetBaseRecNum(), featurePlain).GetAbbv();
    }
    // A stored price isn't checked again: one that the item has outgrown would count as cleared.
    row.CustomPrice = row.StoredCustomPrice = stored;
}

PriceLevelTableRow* FindOrAddRow(PriceLevelTable& table, const CAbstractEdListElement& level,
                                 int item) {
    if (PriceLevelTableRow* row = table.FindRow(item)) return row;
    // Checked before anything is added, so that the table gets no row for an item that is gone.
    if (!EdListHasElement(GetItemListPtr(), item)) {
        level.Succeeded(Refuse(Refusal::deletedMeanwhile));
        return nullptr;
    }
    ItemPriceMgr prices(level.GetEdListType());
    if (level.IsNotNew() && !level.Succeeded(prices.Read(item))) return nullptr;
    // Stays so for an item that has no price under the level.
    BalType stored = noPrice;
    prices.Get(level.GetRecNum(), stored);
    PriceLevelTableRow& row = *table.FindOrAddRow(item);
    FillRow(row, item, stored);
    return &row;
}

std::optional<PriceLevelTable> Read(const CAbstractEdListElement& level) {
    PriceLevelTable table;
    if (!ItemPriceMgr(level.GetEdListType()).ReadPriceLevelTable(level.GetRecNum(), &table)) {
        return std::nullopt;
    }
    return table;
}

bool PrepareToTakeBack(PriceLevelTable& prices, PriceLevelTable after,
                       const CAbstractEdListElement& level) {
    std::optional<PriceLevelTable> stored = Read(level);
    if (!stored) return false;
    // Items priced only after the change get a row here, so that the loop below covers them as
    // well.
    for (const auto& [item, row] : after) prices.FindOrAddRow(item);
    for (auto& [item, row] : prices) {
        row.StoredCustomPrice = stored->FindOrAddRow(item)->CustomPrice;
        const BalType& left = after.FindOrAddRow(item)->CustomPrice;
        // Say the price was 10 before and 12 after. If the file still has 12, the row keeps 10
        // against a stored 12 and will be written. If the file has 15, both become 15 and nothing
        // is written.
        if (BalPickyCompare(row.StoredCustomPrice, left) != 0) {
            row.CustomPrice = row.StoredCustomPrice;
        }
    }
    return true;
}

bool WriteChanged(const PriceLevelTable& table, const CAbstractEdListElement& level) {
    ItemPriceMgr prices(level.GetEdListType());
    for (const auto& [item, row] : table) {
        if (!row.PriceChanged() || !EdListHasElement(GetItemListPtr(), item)) continue;
        std::optional<BalType> price = row.CustomPrice;
        if (price->IsNeverSet()) price.reset();
        // Rows before a failure have already been passed on, so the caller has to treat false as a
        // failure of the whole save.
        if (!level.Succeeded(prices.ChangeOnDisk(item, level.GetRecNum(), price))) return false;
    }
    return true;
}

}  // namespace LevelPrices
