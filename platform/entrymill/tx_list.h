// Live lists of the item lines of transactions. A list holds the lines that meet its criterion and
// follows the company file: after an operation that wrote to the file, it tells its procedure of
// each line that came, went or changed.
#pragma once

#include <any>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/view_types.h"

// Which lines; those of memorized transactions never count.
class TCritType {
  public:
    void SetView(TViewBitset views) { m_views = views; }
    TViewBitset GetView() const { return m_views; }

    int item = 0, site = 0;                  // 0 for all
    DateType32 since, until = endOfHistory;  // both included
    // Only the lines that add something to this figure of the stock, such as the quantity on order:
    // a column of queryforge. 0 for all lines below the headers.
    int figure = 0;

  private:
    TViewBitset m_views;
};
// One that no transaction meets yet. Null while no company file is open.
std::unique_ptr<TCritType> GetTCrit();

// What a list keeps of a line. It outlasts the line, so that a change can be told from it.
struct ItemInTxListTag {
    int line = 0;  // record numbers
    int master = 0;
    int item = 0;
    int siblingName = 0;      // whom the transaction is for
    std::int64_t amount = 0;  // in units
    DateType32 date = {};

    bool operator==(const ItemInTxListTag&) const = default;
};

enum TxListMessage : int {
    txListReloaded = 4,  // too much has changed to tell it line by line
    txLineAdded = 257,   // these three carry a TxListChange
    txLineRemoved = 258,
    txLineChanged = 259,
    txInitRecord = 264,  // the place of a record that the list has just got
    txListRead = 270,    // ends each reading, the first too; the place of its Util::Status
};
struct TxListChange {
    const ItemInTxListTag* before;  // null for a line that was added
    const ItemInTxListTag* after;   // null for one that was removed
};

class TxListTag;
// A procedure may close its list.
using TxListProcedure = std::int64_t (*)(TxListTag* list, int message, const TxListChange* change,
                                         void* data);

// `admits`, where there is one, is asked with txLineAdded whether a line belongs in the list.
// No `option` means anything here yet. On failure `*list` is null.
ResultCode CreateTxList(const TCritType& criterion, TxListProcedure procedure,
                        TxListProcedure admits, void* refCon, int option, TxListTag** list);
void CloseTxList(TxListTag* list);
// Catches up at once, with what other users have changed too. A list that can't be read stays as it
// is.
void TxListUpdate(TxListTag* list);

void* TxListGetRefCon(const TxListTag* list);
// By date, and then in the order of the lines' record numbers.
const std::vector<ItemInTxListTag>& TxListGetRecords(const TxListTag* list);
// Whatever the owner wants to go with the list.
std::any& TxListGetAttachedObject(TxListTag* list);
// A locked list stays as it is, and catches up when it is unlocked.
void TxListLock(TxListTag* list, bool locked);
bool IsTxListLocked(const TxListTag* list);
