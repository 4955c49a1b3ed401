#include "platform/hostframe/company.h"

#include <algorithm>
#include <cstring>

#include "platform/choicebook/prefs.h"
#include "platform/filewarden/active_file.h"
#include "platform/hostframe/app_msg.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/users.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/notify.h"

namespace {

// All preferences in the file are the company's.
class TellKindOfPreferences final : CNotify<CNotifyDataPrefsChanged> {
    void OnNotify(const CNotifyDataPrefsChanged*) override {
        CNotify<NotifyPrefChanged>::NotifyAll(NotifyPrefChanged(companyPrefsChanged));
    }
} tellKindOfPreferences;

void Shut() {
    EdListCloseLists();
    PrefsClose();
    DBMgr::DBManager::Close();
}

// Also for a file that couldn't be opened or made: what was read of it, such as its keys, must not
// be taken for the next one's.
void TellClosed() { CNotify<CNotifyDataSystemClosed>::NotifyAll({}); }

Util::Status Load(const std::string& userName) {
    Util::Status status = SignOnUser(userName);
    if (status.Succeeded()) status = PrefsReadAll();
    return status.Succeeded() ? EdListOpenLists() : status;
}

Util::Status LoadAndAddDefaults(const std::string& userName) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = Load(userName);
    if (status.Succeeded()) status = EdListCreateDefaults();
    return status.Succeeded() ? transaction.Commit() : status;
}

// Without a word to the rest of the application, for which there is no company yet.
Util::Status Furnish(const std::string& path, const std::string& userName) {
    CloseCompany();
    Util::Status status = DBMgr::DBManager::Open(path, userName);
    if (status.Failed()) return status;
    status = LoadAndAddDefaults(userName);
    Shut();
    return status;
}

}  // namespace

Util::Status OpenCompany(const std::string& path, const std::string& userName) {
    CloseCompany();
    Util::Status status = DBMgr::DBManager::Open(path, userName);
    if (status.Failed()) return status;
    status = Load(userName);
    if (status.Failed()) {
        Shut();
        TellClosed();
        return status;
    }
    CNotify<CNotifyDataSystemInit>::NotifyAll({});
    CNotify<CNotifyDataOpenSystem>::NotifyAll({});
    CNotify<CNotifyOpenSystemFinish>::NotifyAll({});
    return {};
}

Util::Status CreateCompany(const std::string& path, const std::string& userName) {
    bool wasOpen = false;
    const Util::Status made =
        DBMgr::DBManager::Create(path, FileKind::sql, [&](const std::string& empty) {
            wasOpen = true;
            return Furnish(empty, userName);
        });
    if (made.Failed() && wasOpen) TellClosed();
    return made.Succeeded() ? OpenCompany(path, userName) : made;
}

void CloseCompany() {
    DBMgr::DBManager::EndTransactions();
    // What waits speaks of this company's records, by numbers that the next one has too.
    while (DBMgr::DBManager::GetActiveFileMgr() && AppMsg::ProcessAll()) {
    }
    if (!DBMgr::DBManager::GetActiveFileMgr()) return;
    CNotify<CNotifySystemClosingDataSaved>::NotifyAll({});
    Shut();
    TellClosed();
}

void GetCompanyFileName(const char* text, std::string& name) {
    name = text;
    std::replace_if(
        name.begin(), name.end(),
        [](unsigned char letter) { return letter < ' ' || std::strchr("/\\:*?\"<>|", letter); },
        '_');
    name += ".OVW";
}
