/*
 * Puts a transaction through its conditions one after another and returns the first failure.
 * Approvers and the stock come last, when date, balance and accounts are in order.
 */
#include "platform/entrymill/transaction_checks.h"

#include "platform/toolbench/dates.h"

Util::Status CheckTransaction(TransTag& trans, StockProblem& problem) {
    if (!LegalDate(trans.master.GetDate())) return {Result::fail, "A transaction needs a date."};
    // Before the loop, which reads amounts that this may still change.
    Util::Status status = trans.Balance();
    if (status.Failed()) return status;
    for (const TargType& line : trans.lines) {
        if (line.GetAmount().IsNonZero() && !line.GetAccnt().IsValid() &&
            !nonPostingViews.Test(trans.GetViewType())) {
            return {Result::fail, "Each amount of a transaction needs an account."};
        }
    }
    const ApproveDataTransaction asked{trans};
    status = Approve<ApproveDataTransaction>::ApproveAll(&asked);
    return status.Succeeded() ? CheckStock(trans, problem) : status;
}
