#include "platform/hostframe/rights.h"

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
