#include "platform/extrapack/form_1099.h"

#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/main_window.h"

namespace {
const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS form_1099_accounts (account INTEGER PRIMARY KEY,"
    " category INTEGER NOT NULL)");
}  // namespace

T1099ManagerType* T1099ManagerType::GetManager() {
    static T1099ManagerType manager;
    return &manager;
}

bool T1099ManagerType::m_ReadCategoryList(int) {
    m_accounts.clear();
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return false;
    DBMgr::Statement rows =
        file->GetDatabase().Prepare("SELECT account, category FROM form_1099_accounts");
    while (rows.Next()) {
        m_accounts[static_cast<int>(rows.GetInt(0))] = static_cast<unsigned>(rows.GetInt(1));
    }
    return rows.GetStatus().Succeeded();
}

unsigned T1099ManagerType::m_GetCategoryByAccnt(const ElementRef& account,
                                                std::string* name) const {
    constexpr int categoryNames = 4960;
    const auto found = m_accounts.find(account.GetRecNum());
    if (found == m_accounts.end()) return noCategory;
    if (name) *name = Text(categoryNames, static_cast<int>(found->second)).c_str();
    return found->second;
}
