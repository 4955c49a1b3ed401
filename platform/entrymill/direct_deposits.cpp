/*
 * Stores one note of direct deposit for each transaction and offers its state, use and payment key
 * to queries, separately for checks and for bill payments.
 */
#include "platform/entrymill/direct_deposits.h"

#include "platform/entrymill/statement.h"
#include "platform/entrymill/view_types.h"
#include "platform/queryforge/catalogue.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS transaction_direct_deposits (transaction_id INTEGER PRIMARY KEY,"
    " state INTEGER NOT NULL, in_use INTEGER NOT NULL, payment_key INTEGER NOT NULL)");

// The alias `deposit` is what the column expressions below refer to. Joining on the view type lets
// one table serve both kinds, and memorized transactions are left out.
DQE::Source SourceOf(TViewType view) {
    return {
        "transaction_direct_deposits deposit JOIN transactions"
        " ON transactions.id = deposit.transaction_id AND view_type = " +
            std::to_string(view),
        "memorized = 0"};
}

// These must stand before `columns`, which is built from them: objects in a file are initialized
// from top to bottom.
const DQE::Source checks = SourceOf(TVIEW_CHECK), billPayments = SourceOf(TVIEW_BILLPMTCHECK);
const DQE::ColumnDefinition columns[] = {
    {DQE::TXNCheDirect_deposit_status, checks, "deposit.state"},
    {DQE::TXNCheIs_direct_deposit, checks, "deposit.in_use"},
    {DQE::TXNChePayment_key, checks, "deposit.payment_key"},
    {DQE::TXNBchDirect_deposit_status, billPayments, "deposit.state"},
    {DQE::TXNBchIs_direct_deposit, billPayments, "deposit.in_use"},
    {DQE::TXNBchPayment_key, billPayments, "deposit.payment_key"},
};

}  // namespace

// The values follow the order of the columns in the table. As transaction_id is the primary key,
// saving again replaces the earlier note.
Util::Status DirectDeposit::Save() const {
    return PrepareWith("INSERT OR REPLACE INTO transaction_direct_deposits VALUES (?, ?, ?, ?)",
                       {transaction, state, isInUse, paymentKey})
        .Run();
}

Util::Status DeleteDirectDeposit(int transaction) {
    return PrepareWith("DELETE FROM transaction_direct_deposits WHERE transaction_id = ?",
                       {transaction})
        .Run();
}
