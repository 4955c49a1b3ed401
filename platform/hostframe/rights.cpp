/*
 * Answers what the user may do with features, lists, transactions and reports by asking the
 * subscribed approvers. Checks that may tell the user something end in RefuseRight, which obeys
 * the shared error mode; the count of disabled checks lifts feature rights only. Whether balances
 * are shown is a separate switch, whose setter sends a notice.
 */
#include "platform/hostframe/rights.h"

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/closed_books.h"
#include "platform/toolbench/notify.h"

namespace {

PermissionErrorMode errorMode = permissionTells;
int disabled = 0;
bool showsBalances = true;

enum Reason { noRight = 1, booksAreClosed = 2 };

ResultCode RefuseRight(Reason reason) {
    constexpr int reasons = 3131;
    if (errorMode == permissionTells) OVWarnMsgO(Text(reasons, reason).c_str());
    return Result::fail;
}

}  // namespace

bool FeaturePermissionAvailable(int feature, int action) {
    return ApproveLaunchFeature{feature, action, false}.ApproveAll().Succeeded();
}

// The last two parameters have no influence on the answer.
bool ListPermissionAvailable(int listType, short view, int action,
                             const CAbstractEdListElement* element, bool, int) {
    const ApproveListAction asked{listType, view, action, element};
    return Approve<ApproveListAction>::ApproveAll(&asked).Succeeded();
}

PermissionErrorMode PermissionGetErrorMode() { return errorMode; }
void PermissionSetErrorMode(PermissionErrorMode mode) { errorMode = mode; }

void PasswordDisable() { ++disabled; }
void PasswordEnable() { --disabled; }

bool HasFeatureRight(int feature, UserActionType action) {
    const ApproveFeatureAction asked{feature, action};
    // While checks are disabled no approver is asked. Otherwise the launch question comes first,
    // and the second round is reached only if nobody refused it.
    return disabled > 0 || (FeaturePermissionAvailable(feature, action) &&
                            Approve<ApproveFeatureAction>::ApproveAll(&asked).Succeeded());
}

ResultCode PasswordAvailable(int feature, UserActionType action, DateType32 date,
                             bool isNonPosting) {
    if (!HasFeatureRight(feature, action)) return RefuseRight(noRight);
    // Viewing, and whatever posts nothing, passes whatever the date is. The rest goes to the check
    // of the books, even while the rights are disabled.
    if (isNonPosting || action == userViews) return Result::ok;
    const bool asks = errorMode == permissionTells;
    return Result::Failed(PasswordDateTransAvailable(0, date, date, asks, true))
               ? RefuseRight(booksAreClosed)
               : Result::ok;
}

// Report 12, for instance, is asked about as feature 3012. RefuseRight is called for its message
// and makes the result false.
bool ReportsPermissionAvailable(int reportType, UserActionType action) {
    return HasFeatureRight(ReportToFeature(reportType), action) ||
           !Result::Failed(RefuseRight(noRight));
}

bool PasswordShowBalances() { return showsBalances; }

void SetShowBalances(bool shown) {
    showsBalances = shown;
    // Sent after the switch is stored, so that a listener that calls PasswordShowBalances gets the
    // new value. It goes out even if the value stays the same.
    CNotify<CNotifyDataPasswordLevelChange>::NotifyAll({});
}
