/*
 * Answers questions about names by summing and filtering transaction lines, and keeps the totals
 * of estimates in step with them. Changes to estimates are first noted by name in a temporary
 * table. Just before a commit in the active file, the noted names are read, the table is emptied,
 * and each name's new total goes to the approvers, whose refusal ends the work with a failed
 * status. The other functions are plain queries, of which one passes its names through a second
 * temporary table.
 */
#include "platform/entrymill/name_figures.h"

#include "platform/entrymill/posting.h"
#include "platform/entrymill/statement.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/stored_values.h"

namespace {

// Temporary tables aren't stored in the company file. The first has no key, so a name may be noted
// many times; the second would refuse a repeated name.
const DBMgr::TableDefinition tables(
    "CREATE TEMP TABLE IF NOT EXISTS estimate_changes (name_id INTEGER NOT NULL);"
    "CREATE TEMP TABLE IF NOT EXISTS asked_names (name_id INTEGER PRIMARY KEY)");

// The first line of an estimate says whether it has been closed. Such a one no longer counts.
const std::string fromEstimates = std::string(" FROM ") + transactionsWithLines +
                                  " WHERE is_header <> 0 AND manually_closed = 0 AND memorized = 0"
                                  " AND view_type = " +
                                  std::to_string(TVIEW_ESTIMATE);

class BeforeCommit : Approve<DBMgr::ApproveDataCommit> {
    void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) override {
        if (!IsActiveDatabase(commit->m_database)) return;
        if (!HasRows("estimate_changes", status)) return;
        // Another user may have added such a name.
        status = EdListTakeOverChanges();
        if (status.Failed()) return;
        std::vector<ApproveDataEstimates> changes;
        // The names are copied out before the table is emptied and approvers run. DISTINCT gives
        // each name one approval, however many of its lines were noted.
        DBMgr::Statement rows = PrepareWith("SELECT DISTINCT name_id FROM estimate_changes", {});
        while (rows.Next()) changes.push_back({static_cast<int>(rows.GetInt(0)), {}});
        status = rows.GetStatus();
        if (status.Succeeded()) status = PrepareWith("DELETE FROM estimate_changes", {}).Run();
        for (ApproveDataEstimates& change : changes) {
            // The total is summed from the lines as they stand at that moment, so it must be
            // filled in before the approvers see it.
            if (status.Succeeded()) status = SumEstimatesOfName(change.m_name, change.m_total);
            if (status.Succeeded()) status = Approve<ApproveDataEstimates>::ApproveAll(&change);
        }
    }
} beforeCommit;

}  // namespace

// The condition is tested against the lines as they are now. A line that is about to lose its
// name, or an estimate about to be closed, is noted only if this runs before the change.
void NoteEstimatesOfLines(const char* condition, int recNum) {
    PrepareWith("INSERT INTO estimate_changes SELECT name_id" + fromEstimates +
                    " AND name_id IS NOT NULL AND " + condition,
                {recNum})
        .RunInTransaction();
}

Util::Status SumEstimatesOfName(int name, BalType& total) {
    DBMgr::Statement rows = PrepareWith("SELECT SUM(COALESCE(foreign_amount, amount))" +
                                            fromEstimates + " AND transaction_lines.name_id = ?",
                                        {name});
    // A sum over no rows is still one row, holding null, which becomes the blank total. The
    // foreign amount goes before the plain one: a line with 130 and a foreign 100 adds 100.
    total = rows.Next() && !rows.IsNull(0) ? BalType::FromUnits(rows.GetInt(0), 0) : BalType();
    return rows.GetStatus();
}

// Adds one entry per account to what `sums` already holds. Memorized and pending transactions are
// left out, as are views whose bit is set in nonPostingViews: with bit 3 set, view type 3 doesn't
// count.
Util::Status SumLinesOfName(int name, std::vector<ApproveDataBalances::Change>& sums) {
    DBMgr::Statement rows =
        PrepareWith(std::string("SELECT account_id, SUM(amount), SUM(foreign_amount) FROM ") +
                        transactionsWithLines + " WHERE name_id = ? AND " + IsPosting() +
                        " GROUP BY account_id",
                    {name});
    while (rows.Next()) {
        sums.push_back({static_cast<int>(rows.GetInt(0)), name,
                        BalType::FromUnits(rows.GetInt(1), 0),
                        BalType::FromUnits(rows.GetInt(2), 0)});
    }
    return rows.GetStatus();
}

Util::Status ReadFirstDueDate(int customer, DateType32& due) {
    DBMgr::Statement rows = PrepareWith(
        "SELECT invoice.due_date FROM transaction_lines line"
        " JOIN transactions invoice ON invoice.id = line.transaction_id"
        " WHERE line.name_id = ? AND line.is_header <> 0 AND line.paid = 0 AND line.amount > 0"
        " AND invoice.view_type = ? AND invoice.pending = 0 AND invoice.memorized = 0",
        {customer, TVIEW_INVOICE});
    due = NullDate;
    while (rows.Next()) {
        const DateType32 date = GetDate(rows, 0);
        // Invoices without a due date are skipped, so one of them can't hide a real date.
        if (date.IsSet() && (!due.IsSet() || date < due)) due = date;
    }
    return rows.GetStatus();
}

Util::Status ReadPaidCharges(const std::set<int>& names, std::vector<PaidCharge>& found) {
    // Names from an earlier call are still in the table and would otherwise be asked for again.
    Util::Status status = PrepareWith("DELETE FROM asked_names", {}).Run();
    for (const int name : names) {
        if (status.Failed()) return status;
        status = PrepareWith("INSERT INTO asked_names VALUES (?)", {name}).Run();
    }
    if (status.Failed()) return status;
    // Links of these kinds settle what is owed.
    DBMgr::Statement rows = PrepareWith(
        "SELECT line.name_id, line.account_id, charge.date, (SELECT MAX(payment.date)"
        " FROM transaction_links link JOIN transactions payment"
        " ON payment.id = link.linked_transaction_id WHERE link.transaction_id = charge.id"
        " AND link.kind IN (2, 3, 4, 5, 10, 11, 12, 17, 22))"
        " FROM transaction_lines line JOIN transactions charge ON charge.id = line.transaction_id"
        " WHERE line.name_id IN (SELECT name_id FROM asked_names) AND line.paid <> 0"
        " AND line.amount > 0 AND charge.pending = 0 AND charge.memorized = 0",
        {});
    // Each paid line gives its own entry. Links are matched by transaction, so all lines of one
    // charge show the same last payment: with payments on 3 and 9 March, the 9th.
    while (rows.Next()) {
        found.push_back({static_cast<int>(rows.GetInt(0)), static_cast<int>(rows.GetInt(1)),
                         GetDate(rows, 2), GetDate(rows, 3)});
    }
    return rows.GetStatus();
}
