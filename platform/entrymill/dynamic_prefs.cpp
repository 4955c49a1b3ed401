#include "platform/entrymill/dynamic_prefs.h"

#include "platform/choicebook/prefs.h"

#include "platform/filewarden/company_file.h"

int CDynamicPrefs::GetTotTargets() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return 0;
    DBMgr::Statement last = file->GetDatabase().Prepare("SELECT MAX(id) FROM transaction_lines");
    return last.Next() ? static_cast<int>(last.GetInt(0)) : 0;
}

void CDynamicPrefs::SetLastCashSaleDocNo(const char* number) {
    if (PrefsTag* preferences = PrefGetPrefHandleRef()) preferences->SetLastCashSaleDocNo(number);
}
