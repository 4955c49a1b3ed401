/*
 * Gives each user name a number in the company file's users table and remembers the number of
 * whoever signed on last. SignOnUser needs an open file; the other functions answer with 0 or an
 * empty list without one.
 */
#include "platform/hostframe/users.h"

#include "platform/filewarden/active_file.h"
#include "platform/filewarden/record_numbers.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS users (id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE)");
const DBMgr::NumberedTable numbered("users");

int& Current() {
    static int user = 0;
    return user;
}

}  // namespace

// The remembered number outlives the file, so the open file is checked first.
int GetCurrentUserID() { return DBMgr::DBManager::GetActiveFileMgr() ? Current() : 0; }

CUserIterator::CUserIterator() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return;
    DBMgr::Statement rows = file->GetDatabase().Prepare("SELECT id FROM users ORDER BY id");
    while (rows.Next()) m_users.emplace_back(static_cast<int>(rows.GetInt(0)));
}

Util::Status SignOnUser(const std::string& name) {
    DBMgr::Database& database = ActiveDatabase();
    const auto find = [&] {
        DBMgr::Statement known = database.Prepare("SELECT id FROM users WHERE name = ?");
        known.BindText(1, name);
        // The lookup sets the current user itself; an unknown name leaves 0, which SignOnUser
        // takes as the sign to add it.
        Current() = known.Next() ? static_cast<int>(known.GetInt(0)) : 0;
        return known.GetStatus();
    };
    Util::Status status = find();
    if (status.Failed() || Current() != 0) return status;
    DBMgr::DMTransactionHelper transaction;
    std::int64_t id = 0;
    status = transaction.GetStatus();
    if (status.Succeeded()) status = numbered.IssueNumber(id);
    if (status.Failed()) return status;
    // Another user may have added the same name since the lookup. The insert then does nothing,
    // and the second lookup after the commit picks up the number that is really in the table.
    DBMgr::Statement add =
        database.Prepare("INSERT INTO users (id, name) VALUES (?, ?) ON CONFLICT DO NOTHING");
    add.Bind(1, id);
    add.BindText(2, name);
    add.RunInTransaction();
    status = transaction.Commit();
    return status.Succeeded() ? find() : status;
}
