#include "platform/hostframe/modes.h"

#include "platform/filewarden/company_file.h"

namespace {
bool serverMode = false;
}

bool IsServerMode(bool) { return serverMode; }
void SetServerMode(bool on) { serverMode = on; }

bool MultiUserMode() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file && file->GetLocks().CountUsers() > 1;
}
