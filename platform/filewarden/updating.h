// A company file of an older version is brought up to date while it is opened.
#pragma once

#include "platform/filewarden/company_file.h"

inline bool UpdatingDataFile() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file && file->GetFileVersion() < DBMgr::currentFileVersion;
}
