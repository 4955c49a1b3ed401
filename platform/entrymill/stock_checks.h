// What a transaction would do to the stock if it were saved as it is, and what transactions that
// were entered with an earlier date have done to the builds after them.
#pragma once

#include <map>
#include <memory>

#include "platform/basekit/result.h"
#include "platform/entrymill/whole_transaction.h"

namespace StockResult {
inline constexpr ResultCode notOnHand = Result::Code(0x80041147);
inline constexpr ResultCode noSuchSerialNumber = Result::Code(0x80041148);
inline constexpr ResultCode notAtSite = Result::Code(0x80041149);

constexpr bool Is(ResultCode code) {
    return code == notOnHand || code == noSuchSerialNumber || code == notAtSite;
}
}  // namespace StockResult

// Of which item there is too little, and how much there is; record numbers.
struct StockProblem {
    int item = 0;
    int site = 0;  // 0 for all of them
    BalType quantity;
};

// Whether the line takes an item out of stock.
bool TakesFromStock(const TargType& line);
// False when the lines up to this one take more of its item than is on hand.
bool HasEnoughOnHand(const TransTag& trans, std::size_t line);
// Refuses, with a code of StockResult, what the preferences don't allow. What it answers holds
// until the database transaction in which it is asked ends.
Util::Status CheckStock(const TransTag& trans, StockProblem& problem);

// Makes builds pending that lack a component by now. Runs inside the caller's database transaction.
class ItemHistoryUpdateEngine {
  public:
    // The items whose history has changed, each with the first day on which it did.
    using Changes = std::map<int, DateType32>;

    static std::unique_ptr<ItemHistoryUpdateEngine> FactoryCreate(Changes changes);
    Util::Status Update();
    bool WasBuildMadePending() const { return m_wasBuildMadePending; }

  private:
    Changes m_changes;
    bool m_wasBuildMadePending = false;
};
