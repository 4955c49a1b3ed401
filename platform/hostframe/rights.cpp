#include "platform/hostframe/rights.h"

#include "platform/choicebook/prefs.h"
#include "platform/hostframe/approvals.h"
#include "platform/toolbench/notify.h"

namespace {
bool showsBalances = true;
}  // namespace

bool FeaturePermissionAvailable(int feature, int action) {
    return ApproveLaunchFeature{feature, action, false}.ApproveAll().Succeeded();
}

bool PasswordShowBalances() { return showsBalances; }

void SetShowBalances(bool shown) {
    showsBalances = shown;
    CNotify<CNotifyDataPasswordLevelChange>::NotifyAll({});
}

ResultCode PasswordDateTransAvailable(int, DateType32 from, DateType32, bool, bool) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    const DateType32 closed = preferences ? preferences->GetCurrentClosingDate() : NullDate;
    return closed.IsSet() && from <= closed ? Result::fail : Result::ok;
}
