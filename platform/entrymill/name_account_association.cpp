/*
 * Keeps the rows that tie a name to its accounts, one row per name, account and slot. The two
 * loads fill the object's own list, which GetElement and GiveTo then read, while the other calls
 * work on the table alone. The list is therefore a snapshot: adding, deleting or replacing rows
 * doesn't change it until the next load.
 */
#include "platform/entrymill/name_account_association.h"

#include "platform/basekit/result.h"
#include "platform/entrymill/statement.h"

namespace NameAccountAssociationTable {
namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS name_accounts"
    " (name_view INTEGER NOT NULL, name_id INTEGER NOT NULL, account_id INTEGER NOT NULL,"
    " slot INTEGER NOT NULL)");

}  // namespace

Util::Status TheTable::LoadByName(short view, int name, DBMgr::DMTransactionHelper*) {
    m_elements.clear();
    DBMgr::Statement rows = PrepareWith(
        "SELECT account_id, slot FROM name_accounts WHERE name_view = ? AND name_id = ?"
        " ORDER BY slot",
        {view, name});
    while (rows.Next())
        m_elements.push_back(
            {view, name, static_cast<int>(rows.GetInt(0)), static_cast<int>(rows.GetInt(1))});
    // The list is cleared before the query runs, so a failure while stepping can leave only the
    // first rows in it.
    return rows.GetStatus();
}

Util::Status TheTable::LoadByAccount(int account) {
    m_elements.clear();
    DBMgr::Statement rows = PrepareWith(
        "SELECT name_view, name_id, slot FROM name_accounts WHERE account_id = ?", {account});
    while (rows.Next()) {
        m_elements.push_back({static_cast<short>(rows.GetInt(0)), static_cast<int>(rows.GetInt(1)),
                              account, static_cast<int>(rows.GetInt(2))});
    }
    return rows.GetStatus();
}

Util::Status TheTable::GiveTo(int account) const {
    // A held name gets the account in the slot it was loaded with, unless it has a row with that
    // slot or that account. Rows that were loaded and are still in the table occupy their own
    // slots, so nothing is inserted for them until they are deleted.
    for (const AnElement& each : m_elements) {
        const Util::Status status =
            PrepareWith(
                "INSERT INTO name_accounts (name_view, name_id, account_id, slot)"
                " SELECT ?1, ?2, ?3, ?4 WHERE NOT EXISTS (SELECT 1 FROM name_accounts"
                " WHERE name_view = ?1 AND name_id = ?2 AND (slot = ?4 OR account_id = ?3))",
                {each.view, each.name, account, each.slot})
                .Run();
        if (status.Failed()) return status;
    }
    return {};
}

Util::Status TheTable::GetElement(int index, AnElement& element) const {
    // With three elements the valid indexes are 0 to 2; otherwise `element` stays as it was.
    if (index < 0 || index >= NumberInCollection())
        return Util::Status(Result::invalidArgument, "The name has no such account.");
    element = m_elements[index];
    return {};
}

Util::Status TheTable::AddElement(const AnElement& element, DBMgr::DMTransactionHelper*) {
    return PrepareWith(
               "INSERT INTO name_accounts (name_view, name_id, account_id, slot)"
               " VALUES (?, ?, ?, ?)",
               {element.view, element.name, element.account, element.slot})
        .Run();
}

Util::Status TheTable::DeleteByName(short view, int name, DBMgr::DMTransactionHelper*) {
    return PrepareWith("DELETE FROM name_accounts WHERE name_view = ? AND name_id = ?",
                       {view, name})
        .Run();
}

Util::Status TheTable::DeleteByAccount(int account, DBMgr::DMTransactionHelper*) {
    return PrepareWith("DELETE FROM name_accounts WHERE account_id = ?", {account}).Run();
}

Util::Status TheTable::ReplaceAccount(int account, int survivor) {
    // If a name has both 4 and 9, replacing 4 by 9 leaves its row for 4 as it is.
    return PrepareWith(
               "UPDATE name_accounts AS own SET account_id = ? WHERE account_id = ? AND NOT EXISTS"
               " (SELECT 1 FROM name_accounts other WHERE other.name_view = own.name_view"
               " AND other.name_id = own.name_id AND other.account_id = ?)",
               {survivor, account, survivor})
        .Run();
}

}  // namespace NameAccountAssociationTable
