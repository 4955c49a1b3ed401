/*
 * Keeps records as bytes in one table, each under a file number and a record number. Where a
 * record has a callback, Write passes the bytes through its Transform before storing them, and
 * Read through its Reverse after loading them. Both work in place, so the length stays the same.
 */
#include "platform/toolbench/db_record.h"

#include "platform/filewarden/company_file.h"

// Write relies on this primary key: its conflict clause needs the pair to be unique.
static const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS numbered_records (file INTEGER NOT NULL, recnum INTEGER NOT NULL,"
    " bytes BLOB, PRIMARY KEY (file, recnum))");

bool DBRecord::Read(std::string& bytes) const {
    DBMgr::Statement row = DBMgr::Prepare(
        "SELECT bytes FROM numbered_records WHERE file = ? AND recnum = ?", {m_file, m_recNum});
    // False stands for a missing row as well as for a failed Reverse below. In the second case
    // `bytes` has already been overwritten.
    if (!row.Next()) return false;
    const auto stored = row.GetBytes(0);
    bytes.assign(reinterpret_cast<const char*>(stored.data()), stored.size());
    return !m_callback || m_callback->Reverse(bytes.data(), static_cast<int>(bytes.size()));
}

// Takes the bytes by value, so Transform changes a copy and not the caller's record.
Util::Status DBRecord::Write(std::string bytes) const {
    if (m_callback && !m_callback->Transform(bytes.data(), static_cast<int>(bytes.size()))) {
        return {Result::fail, "The record can't be stored."};
    }
    DBMgr::Statement write = DBMgr::Prepare(
        "INSERT INTO numbered_records (file, recnum, bytes) VALUES (?, ?, ?)"
        " ON CONFLICT (file, recnum) DO UPDATE SET bytes = excluded.bytes",
        {m_file, m_recNum});
    // The third parameter, after the two numbers given above. The span points into `bytes`, which
    // lives until the statement has run.
    write.BindBytes(3, std::as_bytes(std::span(bytes)));
    return write.Run();
}

Util::Status DBRecord::Delete() const {
    // In SQL, deleting a row that doesn't exist is no error.
    return DBMgr::Prepare("DELETE FROM numbered_records WHERE file = ? AND recnum = ?",
                          {m_file, m_recNum})
        .Run();
}

Util::Status DBRecord::List(int file, std::vector<int>& recNums) {
    // Appends in ascending order; numbers that the caller's list already holds stay in it.
    DBMgr::Statement rows = DBMgr::Prepare(
        "SELECT recnum FROM numbered_records WHERE file = ? ORDER BY recnum", {file});
    while (rows.Next()) recNums.push_back(static_cast<int>(rows.GetInt(0)));
    return rows.GetStatus();
}
