// Older company files kept all prices of an item in one record, and all its rates in another: a
// count, and then a level and an amount for each. An upgrade brings these records to their last
// form, and then moves what they hold into the tables.
#include <cstring>

#include "lists/pricing/itempricemgr.h"
#include "platform/rollbook/upgrade_approval.h"
#include "platform/toolbench/db_record.h"

using namespace OvEnumerations;

namespace {

constexpr int pricesFile = 51, ratesFile = 345;
// Below 550 counts and levels take two bytes and amounts six. From 550 to 699 counts and levels
// take four bytes and amounts still six. From 700 an amount is stored as a BalType.
constexpr unsigned long firstWithLongNumbers = 550, firstWithLongAmounts = 700;
constexpr std::size_t shortAmountSize = 6;

// Nothing when the bytes aren't a record of that version.
template <class Number>
std::optional<std::vector<ItemPrice>> Unpack(std::string_view bytes, std::size_t amountSize) {
    // Takes the next bytes off the front of the view. It doesn't look at what is left, so the two
    // size checks below must come before the reads that they cover.
    const auto take = [&](void* to, std::size_t size) {
        std::memcpy(to, bytes.data(), size);
        bytes.remove_prefix(size);
    };
    Number count = 0;
    if (bytes.size() < sizeof count) return std::nullopt;
    take(&count, sizeof count);
    // The rest must hold exactly `count` prices, with nothing short or left over: three prices
    // with two-byte levels need 3 * (2 + 6) = 24 bytes. A negative count is refused first, as the
    // multiplication would turn it into a huge unsigned number.
    if (count < 0 || bytes.size() != count * (sizeof(Number) + amountSize)) return std::nullopt;
    std::vector<ItemPrice> prices(count);
    for (ItemPrice& price : prices) {
        Number level = 0;
        take(&level, sizeof level);
        price.recNum = level;
        if (amountSize == shortAmountSize) {
            unsigned char stored[shortAmountSize];
            take(stored, sizeof stored);
            price.amount.SetFromLegacy6Bytes(stored);
        } else {
            take(&price.amount, sizeof price.amount);
        }
    }
    return prices;
}

// Nothing both for a record that can't be read and for one whose bytes don't fit the layout of
// `version`.
std::optional<std::vector<ItemPrice>> ReadRecord(int file, int item, unsigned long version) {
    std::string bytes;
    if (!DBRecord(file, item).Read(bytes)) return std::nullopt;
    if (version < firstWithLongNumbers) return Unpack<std::int16_t>(bytes, shortAmountSize);
    return Unpack<std::int32_t>(bytes,
                                version < firstWithLongAmounts ? shortAmountSize : sizeof(BalType));
}

std::string Pack(const std::vector<ItemPrice>& prices) {
    std::string bytes;
    const auto append = [&](const auto& value) {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    };
    append(static_cast<std::int32_t>(prices.size()));
    for (const ItemPrice& price : prices) {
        append(std::int32_t{price.recNum});
        append(price.amount);
    }
    return bytes;
}

// Stops at the first record for which `step` answers false.
template <class Step>
bool ForEachRecord(Step step) {
    for (const EdListTypeType levels : {EL_PRICE_LEVEL, EL_BILLING_RATE_LEVEL}) {
        const int file = ItemPriceMgr(levels).GetStorageKey();
        // The item numbers are collected before the first step runs, so a step may rewrite or
        // delete its record without disturbing the loop.
        std::vector<int> items;
        if (DBRecord::List(file, items).Failed()) return false;
        for (const int item : items) {
            if (!step(levels, file, item)) return false;
        }
    }
    return true;
}

struct MoveIntoTables final : Approve<ApproveDataUpgrade> {
    void OnApprove(Util::Status& status, const ApproveDataUpgrade* upgrade) override {
        const auto move = [](EdListTypeType levels, int file, int item) {
            ItemPriceMgr prices(levels);
            // The order matters: a record is deleted only after its prices have been written to
            // the tables.
            return prices.ReadPriceLevelBLOBFromDisk(item) && prices.WriteToDisk(item) &&
                   DBRecord(file, item).Delete().Succeeded();
        };
        // All records get their last form before the first one is moved, because
        // ReadPriceLevelBLOBFromDisk reads only that form.
        if (!ItemPriceMgr::UpdateItemPriceMgr(upgrade->m_fileVersion, nullptr, nullptr) ||
            !ForEachRecord(move)) {
            status = {Result::fail,
                      "The prices of items under their levels can't be brought up to date. The "
                      "file was left as it was."};
        }
    }
} moveIntoTables;

}  // namespace

int ItemPriceMgr::GetStorageKey() const {
    return m_levels == EL_PRICE_LEVEL ? pricesFile : ratesFile;
}

bool ItemPriceMgr::ReadPriceLevelBLOBFromDisk(int item) {
    // A record that can't be read leaves the manager's prices as they were.
    auto prices = ReadRecord(GetStorageKey(), item, firstWithLongAmounts);
    if (prices) m_prices = std::move(*prices);
    return prices.has_value();
}

bool ItemPriceMgr::UpdateItemPriceMgr(unsigned long version, UpdateInfoTag*, IDBManager*) {
    // `version` must tell the form that the records have now, so converted records mustn't be
    // passed again as old ones. From 700 on nothing is rewritten and the answer is true.
    return version >= firstWithLongAmounts || ForEachRecord([=](auto, int file, int item) {
               const auto prices = ReadRecord(file, item, version);
               return prices && DBRecord(file, item).Write(Pack(*prices)).Succeeded();
           });
}
