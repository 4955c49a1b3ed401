/*
 * Keeps occurrences that were put off as rows of one table. Reading hands out the row ids as keys,
 * and the delete by list needs these keys again, while added occurrences get their id from the
 * database. Both functions that take a list stop at the first failure and leave the rows handled
 * before it to the caller's transaction.
 */
#include "platform/recurdates/date_instances.h"

#include "platform/filewarden/company_file.h"
#include "platform/toolbench/stored_values.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS postponed_occurrences (id INTEGER PRIMARY KEY,"
    " memorized_transaction_id INTEGER NOT NULL, date TEXT)");

}  // namespace

namespace DBDateInstances {

Util::Status ReadMtransdateInstances(std::vector<DBDateInstancesStruct>& stored) {
    DBMgr::Statement rows = DBMgr::Prepare(
        "SELECT id, memorized_transaction_id, date FROM postponed_occurrences ORDER BY id");
    while (rows.Next()) {
        stored.push_back(
            {static_cast<int>(rows.GetInt(0)), static_cast<int>(rows.GetInt(1)), GetDate(rows, 2)});
    }
    // Tells whether the loop ended behind the last row or on an error; rows read until then stay
    // in `stored`.
    return rows.GetStatus();
}

Util::Status AddMtransdateInstances(std::span<const DBDateInstancesStruct> added) {
    for (const DBDateInstancesStruct& each : added) {
        DBMgr::Statement row = DBMgr::Prepare(
            "INSERT INTO postponed_occurrences (memorized_transaction_id, date) VALUES (?, ?)",
            {each.mTransRecNum});
        // Parameters are counted from 1, so this is the second question mark; columns are counted
        // from 0.
        BindDate(row, 2, each.date);
        if (const Util::Status status = row.Run(); status.Failed()) return status;
    }
    return {};
}

Util::Status DeleteMtransdateInstances(std::span<const DBDateInstancesStruct> deleted) {
    for (const DBDateInstancesStruct& each : deleted) {
        DBMgr::Statement row = DBMgr::Prepare(
            "DELETE FROM postponed_occurrences WHERE id = ? AND memorized_transaction_id = ?"
            " RETURNING id",
            {each.key, each.mTransRecNum});
        // RETURNING makes the delete yield a row for what it removed, so no row means that nothing
        // matched both numbers.
        const bool wasThere = row.Next();
        // Comes before the test of wasThere, so that a database error isn't told as another user's
        // doing.
        if (const Util::Status status = row.Run(); status.Failed()) return status;
        if (!wasThere) return {Result::fail, "Another user has entered it in the meantime."};
    }
    return {};
}

// Unlike the delete by list, this one succeeds when there is nothing to delete.
Util::Status DeleteMtransdateInstances(int mTransRecNum) {
    return DBMgr::Prepare("DELETE FROM postponed_occurrences WHERE memorized_transaction_id = ?",
                          {mTransRecNum})
        .Run();
}

}  // namespace DBDateInstances
