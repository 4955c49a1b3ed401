/*
 * Keeps an item's prices for the levels of one list, in memory and as stored rows. The list given
 * to the manager decides which rows it works on, and in places how it behaves. Read and Write move
 * all prices of one item, while the table methods move the prices of many items at one level.
 * Writing several rows happens in one transaction that is committed only if each step succeeded.
 */
#include "lists/pricing/itempricemgr.h"

#include <algorithm>

#include "platform/basekit/ops.h"
#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"
#include "platform/rowcellar/item_price_rows.h"

using namespace OvEnumerations;

namespace {

// Hands the status on unchanged, so a call can be wrapped without altering its outcome.
Util::Status Logged(const Util::Status& status, const char* failure) {
    if (status.Failed()) Util::Ops::Log(Util::Ops::cannotContinue, failure);
    return status;
}

// A failure is kept for the person who waits for the save or the deletion that it is part of.
bool Succeeded(const Util::Status& status) { return CAbstractEdListElement::Succeeded(status); }

}  // namespace

// A count below 1 gives null. The caller owns the array and must free it with delete[].
ItemPrice* ItemPriceMgr::AllocArray(int count) {
    return count < 1 ? nullptr : new ItemPrice[count];
}

// The old array is freed first and its prices aren't carried over, so it must come from AllocArray
// or be null.
void* ItemPriceMgr::AutoAllocArray(int count, void* old) {
    delete[] static_cast<ItemPrice*>(old);
    return AllocArray(count);
}

// Answers the position of the first match, or -1 for a level without a price.
int ItemPriceMgr::FindIndex(int level) const {
    const auto found = std::ranges::find(m_prices, level, &ItemPrice::recNum);
    return found == m_prices.end() ? -1 : static_cast<int>(found - m_prices.begin());
}

// Doesn't look for an existing price of the same level; Set does, and calls this only when there
// is none.
ResultCode ItemPriceMgr::Add(const ItemPrice& price) {
    m_prices.push_back(price);
    return Result::ok;
}

ResultCode ItemPriceMgr::Get(int level, BalType& price) const {
    const int index = FindIndex(level);
    if (index < 0) return Result::fail;
    price = m_prices[index].amount;
    return Result::ok;
}

ResultCode ItemPriceMgr::Set(int level, const BalType& price) {
    const int index = FindIndex(level);
    if (index < 0) return Add({level, price});
    m_prices[index].amount = price;
    return Result::ok;
}

ResultCode ItemPriceMgr::Remove(int level) {
    const int index = FindIndex(level);
    if (index < 0) return Result::fail;
    m_prices.erase(m_prices.begin() + index);
    return Result::ok;
}

// Merges the stored prices into those in memory: a level found in both takes the stored price, and
// one found only in memory stays.
Util::Status ItemPriceMgr::Read(int item) {
    std::vector<ItemPriceRows::Row> rows;
    const Util::Status status = ItemPriceRows(m_levels).SelectByItem(item, rows);
    if (status.Succeeded()) {
        for (const ItemPriceRows::Row& row : rows) Set(row.level, row.price);
    }
    return Logged(status, "ERROR : ReadPriceLevelItemByItem : canned query execution failed");
}

// Replaces the item's rows as a whole: all are deleted, then the present prices are added. Levels
// removed from memory thus vanish from disk too. Without the transaction, a failure in between
// would lose the old prices.
Util::Status ItemPriceMgr::Write(int item) const {
    const ItemPriceRows rows(m_levels);
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = rows.DeleteByItem(item);
    for (const ItemPrice& price : m_prices) {
        // Leaves with the failure, and the commit below is skipped.
        if (status.Failed()) break;
        status = Logged(rows.Put({item, price.recNum, price.amount}),
                        "ERROR : WriteToPriceLevelItem populating and adding record failed");
        if (m_levels == EL_PRICE_LEVEL) Percent(1, false);
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

// For price levels, no rows is still a success and the prices are merged. For other lists the
// prices are replaced, and only if there are rows; otherwise the answer is false and memory stays
// untouched.
bool ItemPriceMgr::ReadFromDisk(int item) {
    if (m_levels == EL_PRICE_LEVEL) return Read(item).Succeeded();
    ItemPriceMgr stored(m_levels);
    if (stored.Read(item).Failed() || stored.m_prices.empty()) return false;
    m_prices = std::move(stored.m_prices);
    return true;
}

bool ItemPriceMgr::WriteToDisk(int item) const { return Succeeded(Write(item)); }

bool ItemPriceMgr::RemoveFromDisk(int item) const {
    return Succeeded(ItemPriceRows(m_levels).DeleteByItem(item));
}

// A price is stored, while an empty one deletes the row, so the level then has no price of its own
// for that item.
Util::Status ItemPriceMgr::ChangeOnDisk(int item, int level,
                                        const std::optional<BalType>& price) const {
    const ItemPriceRows rows(m_levels);
    return price ? rows.Put({item, level, *price}) : rows.Delete(item, level);
}

bool ItemPriceMgr::RemovePriceLevelData(int level) const {
    return Succeeded(ItemPriceRows(m_levels).DeleteByLevel(level));
}

bool ItemPriceMgr::ReadPriceLevelTable(int level, PriceLevelTable* table) const {
    std::vector<ItemPriceRows::Row> rows;
    const Util::Status status =
        Logged(ItemPriceRows(m_levels).SelectByLevel(level, rows),
               "ERROR : ReadPriceLevelItemByLevel : canned query execution failed");
    // Rows of the table whose items have no stored price aren't touched, so earlier custom prices
    // in them stay.
    for (const ItemPriceRows::Row& row : rows) {
        table->FindOrAddRow(row.item)->CustomPrice = row.price;
    }
    return status.Succeeded();
}

bool ItemPriceMgr::WritePriceLevelTable(int level, const PriceLevelTable* table) const {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    for (const auto& [item, row] : *table) {
        // After the first failure the remaining rows are passed over, and nothing is committed.
        if (status.Succeeded()) status = ChangeOnDisk(item, level, row.CustomPrice);
    }
    return Succeeded(status.Succeeded() ? transaction.Commit() : status);
}

int ItemPriceMgr::GetPriceLevelItemCountByItem(int item) {
    std::vector<ItemPriceRows::Row> rows;
    const Util::Status status =
        Logged(ItemPriceRows(EL_PRICE_LEVEL).SelectByItem(item, rows),
               "ERROR : canned query execution GetPriceLevelItemCountByItem failed");
    // A failed query also counts as 0, so 0 doesn't prove that the item has no prices.
    return status.Succeeded() ? static_cast<int>(rows.size()) : 0;
}

// Relies on ReadFromDisk answering false when this kind of list has no rows for the item.
bool ItemPriceMgr::ItemHasBillingRateData(int item) {
    return ItemPriceMgr(EL_BILLING_RATE_LEVEL).ReadFromDisk(item);
}
