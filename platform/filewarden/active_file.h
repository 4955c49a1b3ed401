// Short ways to the company file that is open.
#pragma once

#include "platform/filewarden/company_file.h"

// For code that runs only while a file is open.
inline DBMgr::Database& ActiveDatabase() {
    return DBMgr::DBManager::GetActiveFileMgr()->GetDatabase();
}

// Whether that is the database. News of transactions tells of every database.
inline bool IsActiveDatabase(const DBMgr::Database* database) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file && &file->GetDatabase() == database;
}

// Null while none is open.
inline DBMgr::Locks* FileLocks() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file ? &file->GetLocks() : nullptr;
}

// What belongs to a save and has failed takes the save along.
inline void FailSaveOn(const Util::Status& status) {
    if (status.Failed()) ActiveDatabase().Doom(status);
}
