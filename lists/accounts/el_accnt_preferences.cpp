// How each user likes to see accounts: their registers, and the window of the chart of accounts.
#include "lists/accounts/el_accnt.h"
#include "platform/basekit/configuration.h"
#include "platform/basekit/ops.h"
#include "platform/hostframe/users.h"
#include "platform/viewmemo/list_preferences.h"

using Viewmemo::IDBUserEdlistPref;

namespace {

IDBUserEdlistPref PreferencesFor(const CAccnt& account) {
    IDBUserEdlistPref preferences;
    preferences.SetUserId(GetCurrentUserID());
    preferences.SetEdlistId(account.GetRecNum());
    return preferences;
}

}  // namespace

void ReadAccntUserPrefs(const CAccnt& account, AccntUserPrefsTag* preferences,
                        unsigned char oneLine) {
    *preferences = {0, oneLine, 0};
    IDBUserEdlistPref stored = PreferencesFor(account);
    const Util::Status status = stored.Load();
    if (status.Failed() || status.GetCode() == Viewmemo::noSuchRecord) return;
    *preferences = {stored.GetSortbyType(), stored.GetIsOneLine(), stored.GetIsShowOpenBalance()};
}

void WriteAccntUserPrefs(const CAccnt& account, const AccntUserPrefsTag* preferences) {
    IDBUserEdlistPref stored = PreferencesFor(account);
    stored.SetSortbyType(preferences->sortBy);
    stored.SetIsOneLine(preferences->oneLine != 0);
    stored.SetIsShowOpenBalance(preferences->showOpeningBalance != 0);
    if (stored.Add().Succeeded()) return;
    if (const Util::Status status = stored.Update(); status.Failed()) {
        Util::Ops::Log(Util::Ops::hardError,
                       "A user's preferences can't be kept: " + status.GetMessage());
    }
}

Util::Status UpdateAccntListUIAttachmentColumn() {
    constexpr short hasAttachments = 25;  // in the field dictionary
    return EdListAddAttachmentColumn(GetAccntListPtr(), 0, hasAttachments);
}

bool IsSearchInCOAEnabled() {
    static const bool isEnabled = [] {
        const std::string value = FileSystem::DCE::GetValue("enableSearchInCOA");
        if (value.empty()) return true;
        Util::Ops::Log(Util::Ops::trace, "SearchINCOA: Feature is enabled = " + value);
        return value == "1";
    }();
    return isEnabled;
}
