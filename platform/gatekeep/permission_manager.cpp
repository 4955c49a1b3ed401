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

const DBMgr::TableDefinition denials(
    "CREATE TABLE IF NOT EXISTS denied_entitlements (user_id INTEGER NOT NULL, entitlement INTEGER"
    " NOT NULL, PRIMARY KEY (user_id, entitlement))");

using DBMgr::Prepare;

int Run(DBMgr::Statement& statement) { return statement.Run().Succeeded() ? 0 : -1; }

}  // namespace

int PermissionManager::AddDynamicEntitlement(const char* name, const char* parentName) {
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
    DBMgr::Statement rename = Prepare(
        "UPDATE entitlements SET name = ? || SUBSTR(name, ?) WHERE name = ?"
        " OR (name >= ? AND name < ?)");
    rename.BindText(1, newName);
    rename.Bind(2, static_cast<std::int64_t>(parts.size()));
    rename.BindText(3, oldName);
    rename.BindText(4, parts);
    rename.BindText(5, behindParts);
    if (Run(rename) != 0) return -1;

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
    // Its number may stand for another register later.
    for (const char* sql : {"DELETE FROM denied_entitlements WHERE entitlement ="
                            " (SELECT id FROM entitlements WHERE name = ?)",
                            "DELETE FROM entitlements WHERE name = ?"}) {
        DBMgr::Statement remove = Prepare(sql);
        remove.BindText(1, name);
        if (Run(remove) != 0) return -1;
    }
    return 0;
}

int PermissionManager::AddDynamicEntitlementRapidly(const char* name, int id, int parentId,
                                                    int value) {
    DBMgr::Statement add = Prepare(
        "INSERT INTO entitlements (id, parent, value, name) VALUES (?, ?, ?,"
        " COALESCE((SELECT name FROM entitlements WHERE id = ?), ?) || ':' || ?)",
        {id, parentId, value, parentId});
    add.BindText(5, bankRegistersName);
    add.BindText(6, name);
    return Run(add);
}

int PermissionManager::UpdateDynamicEntitlementForRolesInBatch(int firstId, int count) {
    DBMgr::Statement grant =
        Prepare("DELETE FROM denied_entitlements WHERE entitlement >= ? AND entitlement < ?",
                {firstId, firstId + count});
    return Run(grant);
}

int PermissionManager::Init() {
    CNotify<CNotifyDataPasswordLevelChange>::NotifyAll({});
    return 0;
}

std::vector<EntitlementDef> PermissionManager::GetEntitlements(int, int, bool) const {
    std::vector<EntitlementDef> found;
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

const EntitlementDef* PermissionManager::FindEntitlementDefById(
    const std::vector<EntitlementDef>& from, int id) {
    const auto found =
        std::find_if(from.begin(), from.end(), [=](const auto& one) { return one.id == id; });
    return found == from.end() ? nullptr : &*found;
}

int PermissionManager::GetNextDynamicEntId() const {
    // A damaged file may have lost one that users are still denied.
    DBMgr::Statement last = Prepare(
        "SELECT MAX(id) FROM (SELECT MAX(id) AS id FROM entitlements UNION ALL"
        " SELECT MAX(entitlement) FROM denied_entitlements)");
    const int used = last.Next() ? static_cast<int>(last.GetInt(0)) : 0;
    return std::max(used + 1, firstDynamicId);
}

int PermissionManager::SetUserMay(int user, const char* name, bool may) {
    DBMgr::Statement write =
        may ? Prepare(
                  "DELETE FROM denied_entitlements WHERE user_id = ? AND entitlement ="
                  " (SELECT id FROM entitlements WHERE name = ?)")
            : Prepare(
                  "INSERT INTO denied_entitlements (user_id, entitlement) SELECT ?, id"
                  " FROM entitlements WHERE name = ? ON CONFLICT DO NOTHING");
    write.Bind(1, std::int64_t{user});
    write.BindText(2, name);
    return Run(write);
}

std::vector<int> PermissionManager::GetDeniedUsers(const char* name) const {
    DBMgr::Statement rows = Prepare(
        "SELECT user_id FROM denied_entitlements JOIN entitlements ON id = entitlement"
        " WHERE name = ?");
    rows.BindText(1, name);
    std::vector<int> users;
    while (rows.Next()) users.push_back(static_cast<int>(rows.GetInt(0)));
    return users;
}

bool PermissionManager::MayCurrentUser(const char* name) const {
    // Each entitlement on the way up is the beginning of the path.
    DBMgr::Statement denied = Prepare(
        "SELECT 1 FROM denied_entitlements JOIN entitlements ON id = entitlement WHERE user_id = ?"
        " AND SUBSTR(? || ':', 1, LENGTH(name) + 1) = name || ':'");
    denied.Bind(1, std::int64_t{GetCurrentUserID()});
    denied.BindText(2, name);
    return !denied.Next() && denied.GetStatus().Succeeded();
}

PermissionManager& GetThePermissionManager() {
    static PermissionManager manager;
    return manager;
}

}  // namespace Gatekeep
