/*
 * Holds three process-wide switches that are off at the start and stay as last set, and works out
 * afresh at each call whether the open company file is shared.
 */
#include "platform/hostframe/modes.h"

#include "platform/filewarden/company_file.h"
#include "platform/toolbench/single_user.h"

namespace {
bool serverMode = false;
bool sdkClient = false;
bool fileLinkMode = false;
}  // namespace

bool IsServerMode(bool) { return serverMode; }
void SetServerMode(bool on) { serverMode = on; }

bool IsSDKClient() { return sdkClient; }
void SetSDKClient(bool on) { sdkClient = on; }

bool IsFileLinkMode() { return fileLinkMode; }
void SetFileLinkMode(bool on) { fileLinkMode = on; }

bool MultiUserMode() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    // The count includes this user, so it takes 2 to make the answer true.
    return file && !ASingleUserOnlyFeature::IsAlone() && file->GetLocks().CountUsers() > 1;
}
