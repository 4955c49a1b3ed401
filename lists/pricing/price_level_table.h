// The prices of one price level, or the rates of one billing rate level, while they are edited: a
// row for each item, which remembers what is stored beside what was entered.
#pragma once

#include <map>

#include "platform/basekit/baltype.h"
#include "platform/basekit/result.h"
#include "platform/basekit/tstring.h"

inline constexpr BalType noPrice{BalType::blank | BalType::neverSet, {}};

namespace ItemPriceResult {
using Result::Code;
inline constexpr ResultCode written = 1;
inline constexpr ResultCode missingArgument = Code(0x8004052C);
inline constexpr ResultCode notRepresentable = Code(0x80040944);
inline constexpr ResultCode amountForPercentageItem = Code(0x80040A71);
inline constexpr ResultCode percentageNotAllowed = Code(0x80040A72);
inline constexpr ResultCode negativeForInventory = Code(0x80040A73);
}  // namespace ItemPriceResult

struct PriceLevelTableRow {
    int ItemRecNum = 0;
    Util::TString ItemName;
    Util::TString UnitAbbrev;
    BalType Cost = noPrice;
    BalType Price = noPrice;  // the item's own
    BalType CustomPrice = noPrice;
    BalType StoredCustomPrice = noPrice;
    unsigned char Marked = false;
    unsigned char SavedMarked = false;  // as of the last AcceptMarks

    bool PriceChanged() const { return BalPickyCompare(CustomPrice, StoredCustomPrice) != 0; }
    void Reset() { *this = {}; }
    // Whether the row's item can have that price.
    ResultCode ValidateCustomPrice(const BalType& price) const;
    ResultCode SetCustomPrice(const BalType& price);
};

class PriceLevelTable {
  public:
    PriceLevelTable() = default;
    // A copy's rows have no unit, and none of their marks is accepted.
    PriceLevelTable(const PriceLevelTable& other);
    PriceLevelTable& operator=(const PriceLevelTable& other) {
        return *this = PriceLevelTable(other);
    }
    PriceLevelTable(PriceLevelTable&&) = default;
    PriceLevelTable& operator=(PriceLevelTable&&) = default;

    // A row stays where it is until it is removed.
    PriceLevelTableRow* FindOrAddRow(int item);
    PriceLevelTableRow* FindRow(int item);
    void RemoveRow(int item) { m_rows.erase(item); }

    bool AnyRowMarked() const;
    bool AnyPriceChanged() const;
    void AcceptMarks();
    bool AnyNewlyMarked() const;

    // Pairs of an item's record number and its row.
    auto begin() { return m_rows.begin(); }
    auto end() { return m_rows.end(); }
    auto begin() const { return m_rows.begin(); }
    auto end() const { return m_rows.end(); }

  private:
    template <class Test>
    bool AnyRow(Test test) const;

    std::map<int, PriceLevelTableRow> m_rows;
};
