#include "platform/entrymill/dynamic_prefs.h"

#include "platform/choicebook/prefs.h"
#include "platform/filewarden/company_file.h"

namespace {

PrefsTag& Preferences() {
    static PrefsTag ofNoFile;
    return PrefGetPrefHandleRef() ? *PrefGetPrefHandleRef() : ofNoFile = PrefsTag();
}

}  // namespace

int CDynamicPrefs::GetTotTargets() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return 0;
    DBMgr::Statement last = file->GetDatabase().Prepare("SELECT MAX(id) FROM transaction_lines");
    return last.Next() ? static_cast<int>(last.GetInt(0)) : 0;
}

void CDynamicPrefs::SetLastCashSaleDocNo(const char* number) {
    Preferences().SetLastCashSaleDocNo(number);
}
std::string CDynamicPrefs::GetPhoneNumber() { return Preferences().GetPhoneNumber(); }
ElementRef CDynamicPrefs::GetFinChrgAccnt() { return Preferences().GetFinChrgAccnt(); }
bool CDynamicPrefs::GetCompanyWillBypassPABP() { return Preferences().GetCompanyWillBypassPABP(); }
void CDynamicPrefs::SetPromptAdminForPABP(bool prompt) {
    Preferences().SetPromptAdminForPABP(prompt);
}

CDynamicPrefs* GetPDynPrefs() {
    static CDynamicPrefs figures;
    return &figures;
}
