// What price levels and billing rate levels do with a table of their prices, whatever their class:
// rows are taken from the company file when an item is first touched, and the changed ones go back.
#pragma once

#include <optional>

#include "lists/pricing/price_level_table.h"
#include "platform/basekit/bal_math.h"
#include "platform/rollbook/types.h"

class CAbstractEdListElement;
class CItem;
template <class T>
class UList;

namespace LevelPrices {

// Stands for a price that the company file didn't give. It shows as "####", as does all that is
// calculated from it, and no transaction takes it.
inline constexpr BalType unreadable{BalType::overflow, {}};

// The price with the percentage added, in five decimals. A percentage stays one.
BalType Raise(const BalType& price, const BalType& percentage);
// Whether there is no price to raise: a service, for instance, may have none yet.
inline bool IsNone(const BalType& price) { return price.IsNeverSet() || price.IsBlank(); }
using ::InCentsIfExact, ::InForeignCurrency;
// The views of the item list for the types up to this one.
UList<short> MakeItemViews(short lastType);
// Without a value for an item that isn't bought.
BalType GetCost(const CItem& item);

// With what the item says of itself, and the price that the file has for it.
void FillRow(PriceLevelTableRow& row, int item, const BalType& stored);
// Null when the row is missing, and the file's price for it can't be read.
PriceLevelTableRow* FindOrAddRow(PriceLevelTable& table, const CAbstractEdListElement& level,
                                 int item);
// All prices that the file has under the level, as rows that are still to be written.
std::optional<PriceLevelTable> Read(const CAbstractEdListElement& level);
// Makes `prices`, those from before a change of the level, the table that takes the change back
// when it is written. A price that is no longer as in `after` has been changed since, and stays.
bool PrepareToTakeBack(PriceLevelTable& prices, PriceLevelTable after,
                       const CAbstractEdListElement& level);
// For the transaction that saves the level. A price without a value is removed.
[[nodiscard]] bool WriteChanged(const PriceLevelTable& table, const CAbstractEdListElement& level);

}  // namespace LevelPrices
