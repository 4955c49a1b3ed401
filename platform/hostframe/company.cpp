#include "platform/hostframe/company.h"

#include <algorithm>
#include <cstring>

#include "platform/choicebook/prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/users.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/notify.h"

namespace {

void Shut() {
    EdListCloseLists();
    PrefsClose();
    DBMgr::DBManager::Close();
}

// Without a word to the rest of the application.
Util::Status Load(const std::string& path, const std::string& userName) {
    CloseCompany();
    Util::Status status = DBMgr::DBManager::Open(path, userName);
    if (status.Failed()) return status;
    status = SignOnUser(userName);
    if (status.Succeeded()) status = PrefsReadAll();
    if (status.Succeeded()) status = EdListOpenLists();
    if (status.Failed()) Shut();
    return status;
}

Util::Status AddDefaults() {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = EdListCreateDefaults();
    return status.Succeeded() ? transaction.Commit() : status;
}

}  // namespace

Util::Status OpenCompany(const std::string& path, const std::string& userName) {
    if (const Util::Status status = Load(path, userName); status.Failed()) return status;
    CNotify<CNotifyDataSystemInit>::NotifyAll({});
    CNotify<CNotifyDataOpenSystem>::NotifyAll({});
    CNotify<CNotifyOpenSystemFinish>::NotifyAll({});
    return {};
}

Util::Status CreateCompany(const std::string& path, const std::string& userName) {
    const Util::Status made =
        DBMgr::DBManager::Create(path, FileKind::sql, [&](const std::string& unfinished) {
            if (const Util::Status status = Load(unfinished, userName); status.Failed())
                return status;
            const Util::Status status = AddDefaults();
            Shut();
            return status;
        });
    return made.Succeeded() ? OpenCompany(path, userName) : made;
}

void CloseCompany() {
    if (!DBMgr::DBManager::GetActiveFileMgr()) return;
    Shut();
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
