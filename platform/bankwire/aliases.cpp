/*
 * Keeps the aliases in one table of the company file, where each text leads to one name's record
 * number. Add and Find work by the text, the handlers follow a name that is saved, deleted or
 * merged. The OLB_ functions only tell the windows of such a change and leave the table as it is,
 * so a caller needs both.
 */
#include "platform/bankwire/aliases.h"

#include "platform/filewarden/company_file.h"
#include "platform/toolbench/notify.h"

namespace {

// NOCASE on the key makes "ACME" and "Acme" one alias, in the lookups below as well; SQLite does
// so for the letters A to Z only.
const DBMgr::TableDefinition aliases(
    "CREATE TABLE IF NOT EXISTS online_aliases (alias TEXT PRIMARY KEY COLLATE NOCASE,"
    " name_id INTEGER NOT NULL)");

void Tell(const CNotifyDataOnlineName& change) {
    CNotify<CNotifyDataOnlineName>::NotifyAll(change);
}

}  // namespace

namespace OnlineBanking {

// An alias that exists passes to the new name and keeps its first spelling: after "ACME" for 5,
// adding "Acme" for 7 leaves "ACME" for 7.
Util::Status AliasMgr::Add(const char* alias, int name) {
    DBMgr::Statement add = DBMgr::Prepare(
        "INSERT INTO online_aliases (name_id, alias) VALUES (?, ?)"
        " ON CONFLICT (alias) DO UPDATE SET name_id = excluded.name_id",
        {name});
    add.BindText(2, alias);
    return add.Run();
}

int AliasMgr::Find(const char* alias) {
    DBMgr::Statement found = DBMgr::Prepare("SELECT name_id FROM online_aliases WHERE alias = ?");
    found.BindText(1, alias);
    return found.Next() ? static_cast<int>(found.GetInt(0)) : 0;
}

std::vector<std::string> AliasMgr::GetAliases(int name) {
    std::vector<std::string> found;
    DBMgr::Statement rows =
        DBMgr::Prepare("SELECT alias FROM online_aliases WHERE name_id = ?", {name});
    while (rows.Next()) found.push_back(rows.GetText(0));
    return found;
}

void AliasMgr::HandleNameSave(const CAbstractEdListElement& name) {
    DBMgr::Statement drop = DBMgr::Prepare("DELETE FROM online_aliases WHERE alias = ?");
    drop.BindText(1, name.GetName());
    drop.RunInTransaction();
}

void AliasMgr::HandleNameDelete(int name) {
    DBMgr::Prepare("DELETE FROM online_aliases WHERE name_id = ?", {name}).RunInTransaction();
}

// Can't collide, since the key is the alias alone and that stays.
void AliasMgr::HandleNameMerge(int merged, int survivor) {
    DBMgr::Prepare("UPDATE online_aliases SET name_id = ? WHERE name_id = ?", {survivor, merged})
        .RunInTransaction();
}

}  // namespace OnlineBanking

void OLB_HandleNameSave(int name) { Tell({CNotifyDataOnlineName::saved, name}); }
void OLB_HandleNameDelete(int name) { Tell({CNotifyDataOnlineName::deleted, name}); }
void OLB_HandleNameMerge(int merged, int survivor) {
    Tell({CNotifyDataOnlineName::merged, merged, survivor});
}
