/*
 * Creates the table of contact labels and reads it into a map.
 */
#include "platform/rowcellar/contact_labels.h"

#include "platform/filewarden/company_file.h"

static const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS contact_labels (id INTEGER PRIMARY KEY, name TEXT NOT NULL,"
    " shown_by_default INTEGER NOT NULL DEFAULT 0)");

// Entries already in the map stay unless a row has their number. After a failure it holds the rows
// read until then.
Util::Status ReadContactLabels(std::map<int, ContactLabelRow>& labels) {
    DBMgr::Statement rows = DBMgr::Prepare("SELECT id, name, shown_by_default FROM contact_labels");
    while (rows.Next()) {
        labels[static_cast<int>(rows.GetInt(0))] = {rows.GetText(1), rows.GetInt(2) != 0};
    }
    return rows.GetStatus();
}
