// The audit trail keeps what a transaction looked like whenever somebody changed that.
#pragma once

#include "platform/entrymill/transactions.h"

enum TViewTransactionGroup : int { showsNameOrPayTo = 1, showsPayTo = 2, showsName = 3 };
// The kinds of transactions that show this of a name.
TViewBitset GetTViewBitsByTxnGroup(TViewTransactionGroup group);

struct CAuditTrailManager {
    // With its lines as they are. Those of the name show it as `shownAs`.
    static Util::Status RecordTransaction(const MasterType& transaction, const ElementRef& name,
                                          const char* shownAs);
    // For all transactions of the kind that have a line with the name.
    static Util::Status TXNBatchUpdateUserAndTime(int user, int time, int name, TViewType view);
};
