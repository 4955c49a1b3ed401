#include "platform/userdefaults/db_preferences.h"

#include "platform/filewarden/company_file.h"
#include "platform/hostframe/users.h"

namespace DBPreferences {
namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS user_preferences (user_id INTEGER NOT NULL, name TEXT NOT NULL,"
    " value TEXT NOT NULL, PRIMARY KEY (user_id, name))");

DBMgr::Statement PrepareFor(const char* name, const char* sql) {
    DBMgr::Statement statement = DBMgr::Prepare(sql, {std::int64_t{GetCurrentUserID()}});
    statement.BindText(2, name);
    return statement;
}

}  // namespace

Util::Status GetUserDBPreference(const char* name, std::string& value) {
    DBMgr::Statement row =
        PrepareFor(name, "SELECT value FROM user_preferences WHERE user_id = ? AND name = ?");
    value = row.Next() ? row.GetText(0) : "";
    return row.GetStatus();
}

Util::Status SetUserDBPreference(const char* name, const std::string& value) {
    DBMgr::Statement write =
        PrepareFor(name, "INSERT OR REPLACE INTO user_preferences VALUES (?, ?, ?)");
    write.BindText(3, value);
    return write.Run();
}

}  // namespace DBPreferences
