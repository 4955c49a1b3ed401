/*
 * Stores a caption and a command in the company file under a service, a name and a category.
 * Reading and writing share one helper that binds this key, and writing is done in a transaction.
 */
#include "platform/wagelink/service_broker.h"

#include "platform/filewarden/company_file.h"

namespace ServiceBroker {

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS service_settings (service TEXT, name TEXT, category TEXT,"
    " caption TEXT NOT NULL, command TEXT NOT NULL, PRIMARY KEY (service, name, category))");

// Expects service, name and category as the first three question marks, in this order. Further
// values are bound by the caller from 4 on.
DBMgr::Statement PrepareFor(const SettingName& name, std::string_view sql) {
    DBMgr::Statement statement = DBMgr::Prepare(sql);
    statement.BindText(1, name.service);
    statement.BindText(2, name.name);
    statement.BindText(3, name.category);
    return statement;
}

}  // namespace

Util::Status GetSetting(const SettingName& name, Setting& setting) {
    DBMgr::Statement stored = PrepareFor(name,
                                         "SELECT caption, command FROM service_settings"
                                         " WHERE service = ? AND name = ? AND category = ?");
    // A key that isn't stored empties `setting`, so no earlier content is left in it.
    setting = stored.Next() ? Setting{stored.GetText(0), stored.GetText(1)} : Setting();
    return stored.GetStatus();
}

// Replaces the whole row, so caption and command must both be given even if only one changes.
Util::Status SetSetting(const SettingName& name, const Setting& setting) {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    DBMgr::Statement write = PrepareFor(name,
                                        "INSERT OR REPLACE INTO service_settings (service, name,"
                                        " category, caption, command) VALUES (?, ?, ?, ?, ?)");
    write.BindText(4, setting.caption);
    write.BindText(5, setting.command);
    write.RunInTransaction();
    return transaction.Commit();
}

}  // namespace ServiceBroker
