#include "platform/companyset/multi_entity.h"

#include <cstdint>

#include "platform/filewarden/company_file.h"

namespace {
const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS shared_accounts (account INTEGER PRIMARY KEY)");
}  // namespace

bool MultiEntityDBManager::HasAnyMatchingAccRecords(int first, int last) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return false;
    DBMgr::Statement found = file->GetDatabase().Prepare(
        "SELECT 1 FROM shared_accounts WHERE account BETWEEN ? AND ? LIMIT 1");
    found.Bind(1, std::int64_t{first});
    found.Bind(2, std::int64_t{last});
    return found.Next();
}
