#include "platform/hostframe/company.h"

#include <algorithm>
#include <cstring>

#include "platform/choicebook/prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/users.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/notify.h"

Util::Status OpenCompany(const std::string& path, const std::string& userName) {
    CloseCompany();
    Util::Status status = DBMgr::DBManager::Open(path, userName);
    if (status.Failed()) return status;
    status = SignOnUser(userName);
    if (status.Succeeded()) status = PrefsReadAll();
    if (status.Succeeded()) status = EdListOpenLists();
    if (status.Failed()) {
        EdListCloseLists();
        PrefsClose();
        DBMgr::DBManager::Close();
        return status;
    }
    CNotify<CNotifyDataSystemInit>::NotifyAll({});
    CNotify<CNotifyDataOpenSystem>::NotifyAll({});
    CNotify<CNotifyOpenSystemFinish>::NotifyAll({});
    return {};
}

Util::Status CreateCompany(const std::string& path, const std::string& userName) {
    Util::Status status = DBMgr::DBManager::Create(path);
    if (status.Failed()) return status;
    status = OpenCompany(path, userName);
    if (status.Succeeded()) status = EdListCreateDefaults();
    if (status.Succeeded()) return status;
    CloseCompany();
    DBMgr::DBManager::Remove(path);
    return status;
}

void CloseCompany() {
    if (!DBMgr::DBManager::GetActiveFileMgr()) return;
    EdListCloseLists();
    PrefsClose();
    DBMgr::DBManager::Close();
    CNotify<CNotifyDataSystemClosed>::NotifyAll({});
}

void GetCompanyFileName(const char* text, std::string& name) {
    name = text;
    std::replace_if(
        name.begin(), name.end(),
        [](unsigned char letter) { return letter < ' ' || std::strchr("/\\:*?\"<>|", letter); },
        '_');
    name += ".OVW";
}
