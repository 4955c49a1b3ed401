/*
 * Gathers what each write does to the amounts of posting lines and turns it into changes of
 * balances when the database transaction commits. CountLines and CountAmounts, called before and
 * after a write, put signed copies of the lines into a temporary table. BeforeCommit then checks
 * that each transaction adds up to zero, sums the rows by account and by name, empties the tables
 * and hands the sums to the approvers of ApproveDataBalances. A step that fails skips those after
 * it and leaves its status to the commit.
 */
#include "platform/entrymill/balances.h"

#include <string>

#include "platform/entrymill/item_history.h"
#include "platform/entrymill/name_figures.h"
#include "platform/entrymill/posting.h"
#include "platform/entrymill/statement.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/session.h"

namespace {

using Changes = std::vector<ApproveDataBalances::Change>;

// What the current database transaction has changed so far; it is rolled back with the rest.
const DBMgr::TableDefinition table(
    "CREATE TEMP TABLE IF NOT EXISTS balance_changes"
    " (transaction_id INTEGER NOT NULL, account_id INTEGER NOT NULL, name_id INTEGER,"
    " amount BIGINT, foreign_amount BIGINT);"
    "CREATE TEMP TABLE IF NOT EXISTS recounted_names (name_id INTEGER PRIMARY KEY)");

// A changed line leaves its old amount negated and its new one, so only what differs remains.
// Where lines of 100 and -100 become 120 and -120, the rows -100, 100, 120 and -120 add up to
// zero; had only the first line changed, 20 would be left and the transaction refused.
Util::Status CheckSums() {
    DBMgr::Statement unequal = PrepareWith(
        "SELECT transaction_id FROM balance_changes GROUP BY transaction_id"
        " HAVING SUM(amount) <> 0 LIMIT 1",
        {});
    // Next is false at the end of the rows and also on an error, so the status has to tell whether
    // the check was completed.
    return unequal.Next() ? UnequalAmounts() : unequal.GetStatus();
}

Util::Status ReadSums(const char* sql, Changes& changes) {
    DBMgr::Statement sums = PrepareWith(sql, {});
    while (sums.Next()) {
        const BalType home = BalType::FromUnits(sums.GetInt(2), 0);
        const BalType own = BalType::FromUnits(sums.GetInt(3), 0);
        // Either amount is reason enough to keep the row, as the one in the home currency may
        // cancel out while the other doesn't.
        if (home.IsNonZero() || own.IsNonZero())
            changes.push_back(
                {static_cast<int>(sums.GetInt(0)), static_cast<int>(sums.GetInt(1)), home, own});
    }
    return sums.GetStatus();
}

Util::Status ReadRecountedNames(std::vector<int>& names) {
    DBMgr::Statement rows = PrepareWith("SELECT name_id FROM recounted_names", {});
    while (rows.Next()) names.push_back(static_cast<int>(rows.GetInt(0)));
    return rows.GetStatus();
}

class BeforeCommit : Approve<DBMgr::ApproveDataCommit> {
    void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) override {
        if (!IsActiveDatabase(commit->m_database)) return;
        if (!HasRows("balance_changes", status) && !HasRows("recounted_names", status)) return;
        ApproveDataBalances changes;
        // Another user may have added an account or a name that the lines have.
        status = EdListTakeOverChanges();
        if (status.Succeeded()) status = CheckSums();
        if (status.Succeeded())
            status = ReadSums(
                "SELECT account_id, 0, SUM(amount), SUM(foreign_amount) FROM balance_changes"
                " GROUP BY account_id",
                changes.m_accounts);
        if (status.Succeeded())
            status = ReadSums(
                "SELECT account_id, name_id, SUM(amount), SUM(foreign_amount) FROM balance_changes"
                " WHERE name_id IS NOT NULL GROUP BY account_id, name_id",
                changes.m_names);
        if (status.Succeeded()) status = ReadRecountedNames(changes.m_recountedNames);
        // The tables outlive the database transaction. Once their rows are in `changes` they are
        // emptied, or the next commit would count the same changes again.
        if (status.Succeeded()) status = PrepareWith("DELETE FROM balance_changes", {}).Run();
        if (status.Succeeded()) status = PrepareWith("DELETE FROM recounted_names", {}).Run();
        if (status.Succeeded()) status = Approve<ApproveDataBalances>::ApproveAll(&changes);
    }
} beforeCommit;

}  // namespace

Util::Status SumLinesOfAccount(int account, BalType& home, BalType& own) {
    DBMgr::Statement lines = PrepareWith(
        "SELECT amount, foreign_amount FROM transaction_lines"
        " JOIN transactions ON transactions.id = transaction_id WHERE account_id = ? AND " +
            IsPosting(),
        {account});
    // SQL gives up when a sum is too large on its way, also where the whole one fits.
    __extension__ __int128 homeSum = 0, ownSum = 0;
    while (lines.Next()) {
        homeSum += lines.GetInt(0);
        ownSum += lines.GetInt(1);
    }
    // A sum that doesn't fit into 64 bits changes its value in the cast and no longer equals
    // itself: 2^63 becomes -2^63, and is marked as an overflow instead of passing for a negative
    // amount.
    const auto amount = [](auto sum) {
        const auto units = static_cast<std::int64_t>(sum);
        return units == sum ? BalType::FromUnits(units, 0) : BalType{BalType::overflow, {}};
    };
    home = amount(homeSum);
    own = amount(ownSum);
    return lines.GetStatus();
}

// Lines that this database transaction has deleted or given to another account are no longer found
// in transaction_lines, but their negated copies still name them in balance_changes; hence the
// union. Names noted earlier are passed over.
void RecountNamesOf(int account) {
    PrepareWith(
        "INSERT OR IGNORE INTO recounted_names SELECT name_id FROM transaction_lines"
        " WHERE account_id = ? AND name_id IS NOT NULL"
        " UNION SELECT name_id FROM balance_changes WHERE account_id = ? AND name_id IS NOT NULL",
        {account, account})
        .RunInTransaction();
}

Util::Status UnequalAmounts() {
    return Util::Status(Result::fail,
                        "The amounts of a transaction must add up to zero, each with an account. "
                        "Nothing was saved.");
}

void CountLines(int sign, const char* condition, int recNum) {
    CountStockOfLines(sign, condition, recNum);
    CountAmounts(sign, condition, recNum);
}

// The condition becomes part of the SQL and must hold exactly one placeholder, which takes recNum
// after the two signs. Lines without an account aren't copied, so an amount on one leaves the
// others of its transaction unequal, and CheckSums refuses the commit.
void CountAmounts(int sign, const char* condition, int recNum) {
    NoteEstimatesOfLines(condition, recNum);
    static const std::string upToCondition =
        "INSERT INTO balance_changes SELECT transaction_id, account_id, name_id,"
        " ? * amount, ? * foreign_amount FROM transaction_lines"
        " JOIN transactions ON transactions.id = transaction_id"
        " WHERE account_id IS NOT NULL AND " +
        IsPosting() + " AND ";
    DBMgr::Prepare(upToCondition + condition, {sign, sign, recNum}).RunInTransaction();
}
