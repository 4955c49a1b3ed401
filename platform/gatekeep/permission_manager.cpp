/*
 * Stores the rights on bank registers as rows named by full path, and separately which user was
 * denied which register. Rows are added one by one with a full name, or in bulk:
 * AddDynamicEntitlementRapidly builds each name from that of the parent,
 * UpdateDynamicEntitlementForRolesInBatch checks that all arrived, and Init tells the listeners.
 * MayCurrentUser reads only the denials, so a missing or renamed entitlement doesn't change its
 * answer. The manager has no fields; its state lies in the database.
 */
#include "platform/gatekeep/permission_manager.h"

#include <algorithm>

#include "platform/filewarden/company_file.h"
#include "platform/hostframe/rights.h"
#include "platform/hostframe/users.h"
#include "platform/toolbench/notify.h"

namespace Gatekeep {
namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS entitlements (id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE,"
    " parent INTEGER NOT NULL, value INTEGER NOT NULL)");

bool HasTable(DBMgr::Database& database, const char* name) {
    DBMgr::Statement found = database.Prepare("SELECT 1 FROM sqlite_schema WHERE name = ?");
    found.BindText(1, name);
    return found.Next();
}

// Earlier versions kept them by the names of the registers. Their table stays, because a program of
// such a version may have the file open.
const DBMgr::TableDefinition denials([](DBMgr::Database& database) {
    constexpr char table[] = "denied_registers", formerTable[] = "denied_entitlements";
    // A file that has the table is done here, without beginning a transaction.
    if (HasTable(database, table)) return Util::Status();
    if (const Util::Status begun = database.Begin(); begun.Failed()) return begun;
    // Another program may have made it in the meantime.
    if (!HasTable(database, table)) {
        database.ExecuteInTransaction(
            "CREATE TABLE denied_registers (user_id INTEGER NOT NULL, account INTEGER NOT NULL,"
            " PRIMARY KEY (user_id, account))");
        if (HasTable(database, formerTable)) {
            // Walks the accounts from the top down to build each path, such as "Bank
            // Registers:Cash:Till", and matches it with the name of the denied entitlement to find
            // the record number of the account. A denial whose name matches no account is dropped.
            // The statement needs the tables of both entitlements and accounts.
            database.ExecuteInTransaction(
                "WITH RECURSIVE registers (account, path) AS (SELECT recnum, 'Bank Registers:' ||"
                " name FROM accounts WHERE parent = 0 UNION ALL SELECT recnum, path || ':' || name"
                " FROM accounts JOIN registers ON parent = account)"
                " INSERT OR IGNORE INTO denied_registers SELECT user_id, account FROM"
                " denied_entitlements JOIN entitlements ON id = entitlement"
                " JOIN registers ON path = entitlements.name");
        }
    }
    return database.Commit();
});

using DBMgr::Prepare;

int Run(DBMgr::Statement& statement) { return statement.Run().Succeeded() ? 0 : -1; }

}  // namespace

int PermissionManager::AddDynamicEntitlement(const char* name, const char* parentName) {
    // The name is the full path. If no row has the parent's name, the parent becomes
    // bankRegisters. A name that is there already changes nothing and isn't an error.
    DBMgr::Statement add = Prepare(
        "INSERT INTO entitlements (id, name, parent, value) VALUES (?, ?,"
        " COALESCE((SELECT id FROM entitlements WHERE name = ?), ?), 0) ON CONFLICT DO NOTHING");
    add.Bind(1, std::int64_t{GetNextDynamicEntId()});
    add.BindText(2, name);
    add.BindText(3, parentName);
    add.Bind(4, std::int64_t{bankRegisters});
    return Run(add);
}

int PermissionManager::UpdateDynamicEntitlement(const char* oldName, const char* newName) {
    // The names of its parts go on with a colon, and so sort before those with the next character.
    const std::string parts = std::string(oldName) + ":", behindParts = std::string(oldName) + ";";
    // Takes the entitlement itself and what lies below: for "A:Cash" the range from "A:Cash:" to
    // "A:Cash;" holds "A:Cash:Till", but neither "A:Cash Box" nor "A:Cashier".
    DBMgr::Statement rename = Prepare(
        "UPDATE entitlements SET name = ? || SUBSTR(name, ?) WHERE name = ?"
        " OR (name >= ? AND name < ?)");
    rename.BindText(1, newName);
    rename.Bind(2, static_cast<std::int64_t>(parts.size()));
    rename.BindText(3, oldName);
    rename.BindText(4, parts);
    rename.BindText(5, behindParts);
    if (Run(rename) != 0) return -1;

    // The new path may lie below another parent, which is looked up by what stands before the last
    // colon. This has to follow the rename, since the row is found by its new name. The parts need
    // no such step: they refer to their parent by id.
    const std::string path = newName;
    DBMgr::Statement move = Prepare(
        "UPDATE entitlements SET parent = COALESCE((SELECT id FROM entitlements WHERE name = ?), ?)"
        " WHERE name = ?");
    move.BindText(1, path.substr(0, path.rfind(':')));
    move.Bind(2, std::int64_t{bankRegisters});
    move.BindText(3, path);
    return Run(move);
}

int PermissionManager::DeleteDynamicEntitlement(const char* name) {
    DBMgr::Statement remove = Prepare("DELETE FROM entitlements WHERE name = ?");
    remove.BindText(1, name);
    return Run(remove);
}

int PermissionManager::AddDynamicEntitlementRapidly(const char* name, int id, int parentId,
                                                    int value) {
    // A parent must be added before its parts, because its name is read from its row: "Till" below
    // 300000, "Bank Registers:Cash", becomes "Bank Registers:Cash:Till". With an unknown parent
    // the name starts at "Bank Registers". Unlike in AddDynamicEntitlement, a number or name
    // already in use makes this fail.
    DBMgr::Statement add = Prepare(
        "INSERT INTO entitlements (id, parent, value, name) VALUES (?, ?, ?,"
        " COALESCE((SELECT name FROM entitlements WHERE id = ?), ?) || ':' || ?)",
        {id, parentId, value, parentId});
    add.BindText(5, bankRegistersName);
    add.BindText(6, name);
    return Run(add);
}

// Everybody has the rights that they weren't denied, so they only have to be there.
int PermissionManager::UpdateDynamicEntitlementForRolesInBatch(int firstId, int count) {
    DBMgr::Statement granted = Prepare("SELECT COUNT(*) FROM entitlements WHERE id >= ? AND id < ?",
                                       {firstId, firstId + count});
    return granted.Next() && granted.GetInt(0) == count ? 0 : -1;
}

int PermissionManager::Init() {
    CNotify<CNotifyDataPasswordLevelChange>::NotifyAll({});
    return 0;
}

std::vector<EntitlementDef> PermissionManager::GetEntitlements(int, int, bool) const {
    std::vector<EntitlementDef> found;
    // The common root is put in by hand, with parent 0, so that a search for the parent of a top
    // account finds it.
    found.emplace_back().id = bankRegisters;
    DBMgr::Statement rows = Prepare("SELECT id, parent, value FROM entitlements ORDER BY id");
    while (rows.Next()) {
        EntitlementDef& entitlement = found.emplace_back();
        entitlement.id = static_cast<std::int32_t>(rows.GetInt(0));
        entitlement.parent = static_cast<std::int32_t>(rows.GetInt(1));
        entitlement.value = static_cast<std::int32_t>(rows.GetInt(2));
    }
    return found;
}

// The answer points into the caller's vector, and is valid only while that lives unchanged.
const EntitlementDef* PermissionManager::FindEntitlementDefById(
    const std::vector<EntitlementDef>& from, int id) {
    const auto found =
        std::find_if(from.begin(), from.end(), [=](const auto& one) { return one.id == id; });
    return found == from.end() ? nullptr : &*found;
}

int PermissionManager::GetNextDynamicEntId() const {
    DBMgr::Statement last = Prepare("SELECT MAX(id) FROM entitlements");
    const int used = last.Next() ? static_cast<int>(last.GetInt(0)) : 0;
    // An empty table gives 300000. Nothing is reserved: until a row is added, a second call
    // answers the same number.
    return std::max(used + 1, firstDynamicId);
}

int PermissionManager::SetUserMay(int user, int account, bool may) {
    DBMgr::Statement write =
        Prepare(may ? "DELETE FROM denied_registers WHERE user_id = ? AND account = ?"
                    : "INSERT OR IGNORE INTO denied_registers (user_id, account) VALUES (?, ?)",
                {user, account});
    return Run(write);
}

std::vector<int> PermissionManager::GetDeniedUsers(int account) const {
    DBMgr::Statement rows =
        Prepare("SELECT user_id FROM denied_registers WHERE account = ?", {account});
    std::vector<int> users;
    while (rows.Next()) users.push_back(static_cast<int>(rows.GetInt(0)));
    return users;
}

bool PermissionManager::MayCurrentUser(int account) const {
    DBMgr::Statement denied =
        Prepare("SELECT 1 FROM denied_registers WHERE user_id = ? AND account = ?",
                {GetCurrentUserID(), account});
    // A query that fails counts as a denial, as the mere lack of a row doesn't prove the right.
    return !denied.Next() && denied.GetStatus().Succeeded();
}

PermissionManager& GetThePermissionManager() {
    static PermissionManager manager;
    return manager;
}

}  // namespace Gatekeep
