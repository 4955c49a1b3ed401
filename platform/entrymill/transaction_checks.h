// What a transaction has to fulfil before it is saved, whether a form or code has made it.
#pragma once

#include "platform/entrymill/stock_checks.h"
#include "platform/toolbench/approve.h"

// Asked before a transaction is saved. `tooManyTransactions` says that no other one can be either.
struct ApproveDataTransaction {
    static constexpr ResultCode tooManyTransactions = Result::Code(0x800410B0);

    const TransTag& m_trans;
};

// Gives its lines their amounts in the home currency. `problem` says more about a refusal with a
// code of StockResult.
Util::Status CheckTransaction(TransTag& trans, StockProblem& problem);
