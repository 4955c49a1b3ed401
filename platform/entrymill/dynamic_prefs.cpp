/*
 * Passes most figures on to the preferences of the open file, and reads the number of lines from
 * its database.
 */
#include "platform/entrymill/dynamic_prefs.h"

#include "platform/choicebook/prefs.h"
#include "platform/filewarden/company_file.h"

namespace {

PrefsTag& FilePreferences() {
    // Reset at each call without a file, so that a value set then isn't seen by the next caller.
    static PrefsTag ofNoFile;
    return PrefGetPrefHandleRef() ? *PrefGetPrefHandleRef() : ofNoFile = PrefsTag();
}

}  // namespace

int CDynamicPrefs::GetTotTargets() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return 0;
    // The highest id stands in for a count, so gaps from deleted lines are included: ids 1, 2 and
    // 5 give 5.
    DBMgr::Statement last = file->GetDatabase().Prepare("SELECT MAX(id) FROM transaction_lines");
    return last.Next() ? static_cast<int>(last.GetInt(0)) : 0;
}

void CDynamicPrefs::SetLastCashSaleDocNo(const char* number) {
    FilePreferences().SetLastCashSaleDocNo(number);
}
std::string CDynamicPrefs::GetPhoneNumber() { return FilePreferences().GetPhoneNumber(); }
ElementRef CDynamicPrefs::GetFinChrgAccnt() { return FilePreferences().GetFinChrgAccnt(); }
bool CDynamicPrefs::GetCompanyWillBypassPABP() {
    return FilePreferences().GetCompanyWillBypassPABP();
}
void CDynamicPrefs::SetPromptAdminForPABP(bool prompt) {
    FilePreferences().SetPromptAdminForPABP(prompt);
}

CDynamicPrefs* GetPDynPrefs() {
    static CDynamicPrefs figures;
    return &figures;
}
