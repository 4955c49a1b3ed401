#include "platform/hostframe/rights.h"

#include "platform/choicebook/prefs.h"
#include "platform/toolbench/notify.h"

namespace {
bool showsBalances = true;
}  // namespace

bool PasswordShowBalances() { return showsBalances; }

void SetShowBalances(bool shown) {
    showsBalances = shown;
    CNotify<CNotifyDataPasswordLevelChange>::NotifyAll({});
}

ResultCode PasswordDateTransAvailable(int, DateType32 from, DateType32, bool, bool) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    const int day = from.year * 10000 + from.month * 100 + from.day;
    return preferences && day <= preferences->GetClosingDate() ? Result::fail : Result::ok;
}
