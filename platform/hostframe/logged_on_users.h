// How many people work on the company file right now.
#pragma once

#include "platform/filewarden/company_file.h"

// This one included; 0 while no company file is open.
inline int GetNumberOfLoggedOnUsers() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file ? file->GetLocks().CountUsers() : 0;
}
