#include "platform/extrapack/card_audit.h"

#include "platform/filewarden/company_file.h"
#include "platform/hostframe/users.h"
#include "platform/toolbench/system_time.h"

static const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS card_audit (id INTEGER PRIMARY KEY, event INTEGER NOT NULL,"
    " user_id INTEGER NOT NULL, at INTEGER NOT NULL, customer TEXT NOT NULL, card TEXT NOT NULL)");

Util::Status PABPAuditTrailSave::SetPABPAuditTrailSaveEvent(
    AuditEventExtension::AuditEventCode event, const char* customer, const char* masked) {
    DBMgr::Statement insert = DBMgr::Prepare(
        "INSERT INTO card_audit (event, user_id, at, customer, card) VALUES (?, ?, ?, ?, ?)",
        {event, GetCurrentUserID(), GetOVSystemTime()});
    insert.BindText(4, customer);
    insert.BindText(5, masked);
    return insert.Run();
}
