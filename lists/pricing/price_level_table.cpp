/*
 * Holds the rows of a table by the record number of their item and judges whether an entered price
 * suits that item. A price goes through SetCustomPrice, which stores it beside the stored one, so
 * that AnyPriceChanged can compare the two. Marks work alike: AnyNewlyMarked compares them with
 * those that AcceptMarks last took over.
 */
#include "lists/pricing/price_level_table.h"

#include <algorithm>

#include "lists/items/el_citem.h"

// An item priced at 10 % takes 12 % but not 12.00, and one priced at 50.00 the reverse. An item
// that isn't valid raises no objection.
ResultCode PriceLevelTableRow::ValidateCustomPrice(const BalType& price) const {
    using namespace OvEnumerations;
    const CItem item(ItemRecNum, featurePlain);
    if (item.IsNotValid()) return Result::ok;
    const bool isPercentage = price.IsPercentage();
    if (item.GetType() == ITEM_INVENTORY || item.GetType() == ITEM_ASSEMBLY) {
        if (isPercentage) return ItemPriceResult::percentageNotAllowed;
        if (price.IsNegative()) return ItemPriceResult::negativeForInventory;
    }
    // Having no price, as in noPrice, is no mismatch of form, so a custom price can be removed.
    if (price.IsNeverSet()) return Result::ok;
    const bool isPricedInPercent = item.GetSalesPrice().IsPercentage();
    if (isPercentage == isPricedInPercent) return Result::ok;
    return isPercentage ? ItemPriceResult::percentageNotAllowed
                        : ItemPriceResult::amountForPercentageItem;
}

// A refused price leaves the earlier one in place.
ResultCode PriceLevelTableRow::SetCustomPrice(const BalType& price) {
    const ResultCode verdict = ValidateCustomPrice(price);
    if (!Result::Failed(verdict)) CustomPrice = price;
    return verdict;
}

// Marked itself is copied, so AnyNewlyMarked answers true for a copy with any marked row. Copy
// assignment comes through here too, but a move keeps everything.
PriceLevelTable::PriceLevelTable(const PriceLevelTable& other) : m_rows(other.m_rows) {
    for (auto& [item, row] : m_rows) {
        row.UnitAbbrev = {};
        row.SavedMarked = false;
    }
}

// A new row starts with noPrice in its price fields. Use FindRow to look without adding.
PriceLevelTableRow* PriceLevelTable::FindOrAddRow(int item) {
    PriceLevelTableRow& row = m_rows[item];
    row.ItemRecNum = item;
    return &row;
}

PriceLevelTableRow* PriceLevelTable::FindRow(int item) {
    const auto found = m_rows.find(item);
    return found == m_rows.end() ? nullptr : &found->second;
}

template <class Test>
bool PriceLevelTable::AnyRow(Test test) const {
    return std::ranges::any_of(m_rows, [&](const auto& entry) { return test(entry.second); });
}

bool PriceLevelTable::AnyRowMarked() const {
    return AnyRow([](const PriceLevelTableRow& row) { return row.Marked != 0; });
}

bool PriceLevelTable::AnyPriceChanged() const {
    return AnyRow([](const PriceLevelTableRow& row) { return row.PriceChanged(); });
}

// A mark that was taken away doesn't count, only one that was added.
bool PriceLevelTable::AnyNewlyMarked() const {
    return AnyRow([](const PriceLevelTableRow& row) { return row.Marked && !row.SavedMarked; });
}

// Cleared marks are taken over too, so setting one again later counts as new.
void PriceLevelTable::AcceptMarks() {
    for (auto& [item, row] : m_rows) row.SavedMarked = row.Marked;
}
