/*
 * Stores worked minutes by person, one row for each activity, and finds, reads and writes these
 * rows in the open company file. The follower supplies the statement that moves activities from
 * one name to another when names are merged.
 */
#include "platform/jobclock/time_activities.h"

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/follows_merges.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS time_activities (id INTEGER PRIMARY KEY, name_id INTEGER NOT NULL,"
    " name_type INTEGER NOT NULL, minutes INTEGER NOT NULL);"
    "CREATE INDEX IF NOT EXISTS time_activities_name ON time_activities (name_id)");
const FollowsMerges follower(OvEnumerations::EL_NAME,
                             "UPDATE time_activities SET name_id = ?1 WHERE name_id = ?2");

}  // namespace

// Ids are added to what the list already holds. After a failure it may have only some of them, so
// the status counts.
Util::Status TimeActivityDataType::Find(int name, std::vector<int>& ids) {
    DBMgr::Statement found =
        DBMgr::Prepare("SELECT id FROM time_activities WHERE name_id = ?", {name});
    while (found.Next()) ids.push_back(static_cast<int>(found.GetInt(0)));
    return found.GetStatus();
}

Util::Status TimeActivityDataType::Read(int id) {
    DBMgr::Statement row = DBMgr::Prepare(
        "SELECT name_id, name_type, minutes FROM time_activities WHERE id = ?", {id});
    // No row can mean a failed read or an unknown id, and the status tells them apart. In both
    // cases the object keeps its old values.
    if (!row.Next()) {
        return row.GetStatus().Failed() ? row.GetStatus()
                                        : Util::Status(Result::fail, "There is no such activity.");
    }
    *this = {id, static_cast<int>(row.GetInt(0)), static_cast<short>(row.GetInt(1)),
             static_cast<int>(row.GetInt(2))};
    return {};
}

Util::Status TimeActivityDataType::Write() {
    // An id of 0 becomes NULL, for which SQLite picks a new number, and RETURNING brings it back
    // into m_id. With an id of 7, row 7 is replaced as a whole, or made if it isn't there.
    DBMgr::Statement write = DBMgr::Prepare(
        "INSERT OR REPLACE INTO time_activities (id, name_id, name_type, minutes)"
        " VALUES (NULLIF(?, 0), ?, ?, ?) RETURNING id",
        {m_id, m_name, m_nameType, m_minutes});
    while (write.Next()) m_id = static_cast<int>(write.GetInt(0));
    return write.GetStatus();
}
