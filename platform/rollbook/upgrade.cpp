/*
 * Brings the packed records of an older company file into the tables of its lists, within one
 * transaction. EdListUpdateCompanyFile sends each list ELMSG_UPDATE_DATA, loads its cache, and
 * sends ELMSG_POST_LOAD_UPDATE when all lists are loaded. EdListUpdateManager::UpdateData reads
 * old_records, passes each record through UpdateRecord and deletes the rows only when all have
 * succeeded, so rows that are left show a failure. EdListUpdatePostLoadManager then works on the
 * new table rows. The file version is set last, just before the commit.
 */
#include "platform/rollbook/upgrade.h"

#include <cstring>
#include <string>
#include <vector>

#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/lost_records.h"
#include "platform/rollbook/upgrade_approval.h"
#include "platform/toolbench/system_time.h"

namespace {

const DBMgr::TableDefinition oldRecords(
    "CREATE TABLE IF NOT EXISTS old_records (list INTEGER, recnum INTEGER, bytes BLOB NOT NULL,"
    " PRIMARY KEY (list, recnum))");
// Filled by PopulateDelCountMappingTable and read by GetLastShortEdListRecNumToDelCountMap. A
// record without a row had no positive count.
const DBMgr::TableDefinition deleteCounts(
    "CREATE TABLE IF NOT EXISTS delete_counts (list INTEGER, recnum INTEGER,"
    " count INTEGER NOT NULL, PRIMARY KEY (list, recnum))");

bool HasOldRecords(IDBManager& file, const EdListTag& list) {
    DBMgr::Statement left =
        file.GetDatabase().Prepare("SELECT recnum FROM old_records WHERE list = ? LIMIT 1");
    left.Bind(1, std::int64_t{list.m_type});
    return left.Next();
}

}  // namespace

EdListUpdateManager::EdListUpdateManager(EdListTag* list, UpdateInfoTag* info, int,
                                         IDBManager* file, DBMgr::DMTransaction*)
    : m_list(list), m_info(info), m_file(file) {}

bool EdListUpdateManager::IsMigration() const {
    return m_file && m_file->GetKind() == static_cast<int>(FileKind::sql);
}

std::int64_t EdListUpdateManager::UpdateData() {
    if (!m_file) return 0;
    DBMgr::Statement stored = m_file->GetDatabase().Prepare(
        "SELECT recnum, bytes FROM old_records WHERE list = ? ORDER BY recnum");
    stored.Bind(1, std::int64_t{m_list->m_type});
    // Has the greatest length rather than that of the stored record, because UpdateRecord may pack
    // a longer one into the same place.
    std::vector<unsigned char> bytes(longestRecord);
    while (stored.Next()) {
        const int recNum = static_cast<int>(stored.GetInt(0));
        const auto packed = stored.GetBytes(1);
        // This also keeps the cast below exact, as 65535 is the largest unsigned short.
        if (packed.size() > bytes.size()) return 0;
        std::memcpy(bytes.data(), packed.data(), packed.size());
        auto length = static_cast<unsigned short>(packed.size());
        if (UpdateRecord(bytes.data(), &length, recNum) == updateFailed) return 0;
        // In a migration, KeepRecord has already written the decoded record to the table.
        // Otherwise the bytes, perhaps packed anew, are unpacked and imported here.
        if (IsMigration()) continue;

        void* record = ListData::Pointer<void>(m_list->Send(ELMSG_NEW_RECORD_DATA));
        const CompressedRecordBuffer buffer(m_file, record, *m_list->m_info,
                                            m_list->m_info->GetRecordSize());
        const bool kept = buffer.DecompressBuffer(bytes.data(), length) &&
                          MigrateData(record, recNum) != updateFailed;
        // Freed before the result is looked at, so a failure doesn't leak it.
        m_list->Send(ELMSG_FREE_RECORD_DATA, 0, record);
        if (!kept) return 0;
    }
    // Next also ends the loop when reading fails. Without this check, records that were never read
    // would be deleted below.
    if (stored.GetStatus().Failed()) return 0;
    DBMgr::Statement remove =
        m_file->GetDatabase().Prepare("DELETE FROM old_records WHERE list = ?");
    remove.Bind(1, std::int64_t{m_list->m_type});
    if (remove.Run().Failed()) return 0;
    UpdateDone();
    return 1;
}

// The creation time comes first because the other is measured against it. With now at 1000, 0 and
// 0 become 1000 and 1000; 500 and 400 become 500 and 1000; 500 and 700 stay.
void EdListUpdateManager::MendTimes(std::int32_t& created, std::int32_t& modified) {
    const std::int32_t now = GetOVSystemTime();
    if (created <= 0) created = now;
    if (modified < created || modified > now) modified = now;
}

ELUpdateActionTag EdListUpdateManager::KeepRecord(void* record, int recNum, int delCount,
                                                  bool changed, void* stored,
                                                  unsigned short* length) {
    // A migrated record is written whether it was changed or not, since the table doesn't have it
    // yet. The packed bytes and their length stay untouched.
    if (IsMigration()) {
        const bool counted =
            delCount <= 0 ||
            PopulateDelCountMappingTable(m_list->m_type, recNum, delCount).Succeeded();
        return counted ? MigrateData(record, recNum) : updateFailed;
    }
    // The stored bytes still hold this record, so UpdateData can unpack them as they are.
    if (!changed) return updateUnchanged;
    const DataListInfo& layout = *m_list->m_info;
    *length = static_cast<unsigned short>(
        CompressedRecordBuffer(m_file, record, layout, layout.GetRecordSize())
            .CompressBuffer(stored, longestRecord));
    return *length > 0 ? updateChanged : updateFailed;
}

ELUpdateActionTag EdListUpdateManager::MigrateData(const void* record, int recNum) {
    ListCache* cache = m_list->GetCache();
    if (!cache || !cache->GetTable()) return updateFailed;
    // Success is updateUnchanged because the packed bytes weren't altered; UpdateData only asks
    // whether it failed.
    return cache->GetTable()->Import(recNum, record).Succeeded() ? updateUnchanged : updateFailed;
}

Util::Status EdListUpdateManager::PopulateDelCountMappingTable(int listType, int recNum,
                                                               int delCount) {
    // A plain insert: a second count for the same list and record breaks the primary key and fails
    // the update.
    DBMgr::Statement insert = m_file->GetDatabase().Prepare(
        "INSERT INTO delete_counts (list, recnum, count) VALUES (?, ?, ?)");
    insert.Bind(1, std::int64_t{listType});
    insert.Bind(2, std::int64_t{recNum});
    insert.Bind(3, std::int64_t{delCount});
    return insert.Run();
}

std::int64_t EdListUpdatePostLoadManager::UpdateData() {
    // Without an active file or records to update, only FinishUpdate runs.
    if (IDBManager* file = DBMgr::DBManager::GetActiveFileMgr(); file && m_withRecords) {
        DBMgr::DMTransaction transaction(file);
        Util::Status status = transaction.GetStatus();
        if (status.Succeeded()) status = UpdateRecords(*file);
        if (status.Succeeded()) status = transaction.Commit();
        if (status.Failed()) {
            // EdListUpdateCompanyFile doesn't look at the answer to ELMSG_POST_LOAD_UPDATE, so the
            // failure is passed on through the database.
            file->GetDatabase().Doom(status);
            return 0;
        }
    }
    FinishUpdate();
    return 1;
}

Util::Status EdListUpdatePostLoadManager::UpdateRecords(IDBManager& file) {
    RecordTable& table = *m_list->GetCache()->GetTable();
    void* record = ListData::Pointer<void>(m_list->Send(ELMSG_NEW_RECORD_DATA));
    Util::Status status;
    // A failure ends the loop through its condition instead of a return, so the record buffer is
    // always freed below.
    for (int recNum = 1; status.Succeeded() && recNum <= m_list->GetFileCount(); ++recNum) {
        std::int64_t change = 0;
        // One buffer serves all records, so nothing of the previous one may remain in it.
        m_list->m_info->Clear(record);
        status = table.Read(recNum, record, change);
        // A number for which change stays 0 is passed over. Otherwise the value goes back to
        // Update with the record.
        if (status.Failed() || change == 0) continue;
        const ELUpdateActionTag action = UpdateRecord(record, recNum);
        if (action == updateChanged) status = table.Update(recNum, record, change);
        if (action == updateFailed)
            status = {Result::fail, "A record can't be brought up to date."};
    }
    m_list->Send(ELMSG_FREE_RECORD_DATA, 0, record);
    // The rows may differ now from what the cache was loaded with, so it is loaded again.
    return status.Succeeded() ? m_list->LoadCache(file) : status;
}

std::map<short, short> EdListTag::GetLastShortEdListRecNumToDelCountMap() const {
    std::map<short, short> counts;
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return counts;
    DBMgr::Statement stored =
        file->GetDatabase().Prepare("SELECT recnum, count FROM delete_counts WHERE list = ?");
    stored.Bind(1, std::int64_t{m_type});
    while (stored.Next()) {
        counts[static_cast<short>(stored.GetInt(0))] = static_cast<short>(stored.GetInt(1));
    }
    return counts;
}

Util::Status EdListUpdateCompanyFile(IDBManager& file) {
    UpdateInfoTag info{0, file.GetFileVersion()};
    if (info.fileVersion >= DBMgr::currentFileVersion) return {};
    DBMgr::DMTransaction transaction(&file);
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag& list = *EdListListGetEdList(number);
        list.Send(ELMSG_UPDATE_DATA, 0, &info, &file, &transaction);
        // The answer to the message isn't used; what counts is whether the list's old rows are
        // gone. Returning without a commit leaves the file as it was.
        if (HasOldRecords(file, list)) {
            char title[256] = "";
            list.Send(ELMSG_GET_LIST_TITLE, 0, title);
            return Util::Status(Result::fail,
                                std::string("The records of the ") + title +
                                    " can't be brought up to date. The file was left as it was.");
        }
        if (const Util::Status status = list.LoadCache(file); status.Failed()) return status;
    }
    // What follows may add records.
    if (const Util::Status noted = EdListNoteLastRecords(file); noted.Failed()) return noted;
    // A loop of its own, so that every list is loaded before the first one finishes its update.
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListListGetEdList(number)->Send(ELMSG_POST_LOAD_UPDATE, 0, &info);
    }
    const ApproveDataUpgrade upgrade{info.fileVersion};
    Util::Status status = Approve<ApproveDataUpgrade>::ApproveAll(&upgrade);
    // Set in the same transaction as the records, so a file with the current version number has
    // been through all the steps, and a failed upgrade starts again from the old number.
    if (status.Succeeded()) status = file.SetFileVersion(DBMgr::currentFileVersion);
    return status.Succeeded() ? transaction.Commit() : status;
}
