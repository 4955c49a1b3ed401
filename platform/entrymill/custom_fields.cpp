/*
 * Keeps the custom fields of a transaction as one row for each slot in use, and restores them into
 * the same slots of the array.
 */
#include "platform/entrymill/custom_fields.h"

#include "platform/entrymill/statement.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS transaction_custom_fields (transaction_id INTEGER NOT NULL,"
    " slot INTEGER NOT NULL, global_index INTEGER NOT NULL, text TEXT NOT NULL,"
    " PRIMARY KEY (transaction_id, slot))");

}  // namespace

// Clears all slots first, since those without a row would otherwise keep what the caller had in
// them.
Util::Status ReadCustomFields(int transaction, NameCustomFields& fields) {
    fields = {};
    DBMgr::Statement rows = PrepareWith(
        "SELECT slot, global_index, text FROM transaction_custom_fields WHERE transaction_id = ?",
        {transaction});
    while (rows.Next()) {
        // As an unsigned number a negative slot is huge, so this one comparison keeps out both -1
        // and 30.
        if (const auto slot = static_cast<std::size_t>(rows.GetInt(0)); slot < fields.size())
            fields[slot] = {static_cast<std::int16_t>(rows.GetInt(1)), rows.GetText(2)};
    }
    return rows.GetStatus();
}

// Replaces the whole set: the old rows go first, so that a slot which has been emptied leaves none
// behind. The database transaction keeps the deletion and the new rows together.
Util::Status WriteCustomFields(int transaction, const NameCustomFields& fields) {
    DBMgr::DMTransactionHelper together;
    if (together.GetStatus().Failed()) return together.GetStatus();
    PrepareWith("DELETE FROM transaction_custom_fields WHERE transaction_id = ?", {transaction})
        .RunInTransaction();
    for (int slot = 0; slot < std::ssize(fields); ++slot) {
        if (fields[slot] == NameCustomField()) continue;
        DBMgr::Statement row = PrepareWith(
            "INSERT INTO transaction_custom_fields (transaction_id, slot, global_index, text)"
            " VALUES (?, ?, ?, ?)",
            {transaction, slot, fields[slot].globalIndex});
        row.BindText(4, fields[slot].text);
        row.RunInTransaction();
    }
    return together.Commit();
}
