/*
 * Decides whether the user may do something. HasFeatureRight puts the question to two rounds of
 * approval, PasswordAvailable then holds the date against the closed books, and a refusal goes
 * through Refuse, which speaks only in the telling mode.
 */
#include "platform/hostframe/permissions.h"

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/closed_books.h"
#include "platform/hostframe/rights.h"
#include "platform/toolbench/approve.h"

namespace {

PermissionErrorMode errorMode = permissionTells;
// Counted so that pairs can nest: after two PasswordDisable and one PasswordEnable it is 1, and
// the rights are still granted.
int disabled = 0;

enum Reason { noRight = 1, booksAreClosed = 2 };

ResultCode Refuse(Reason reason) {
    constexpr int reasons = 3131;
    if (errorMode == permissionTells) OVWarnMsgO(Text(reasons, reason).c_str());
    return Result::fail;
}

}  // namespace

PermissionErrorMode PermissionGetErrorMode() { return errorMode; }
void PermissionSetErrorMode(PermissionErrorMode mode) { errorMode = mode; }

void PasswordDisable() { ++disabled; }
void PasswordEnable() { --disabled; }

bool HasFeatureRight(int feature, UserActionType action) {
    const ApproveFeatureAction asked{feature, action};
    return disabled > 0 || (FeaturePermissionAvailable(feature, action) &&
                            Approve<ApproveFeatureAction>::ApproveAll(&asked).Succeeded());
}

ResultCode PasswordAvailable(int feature, UserActionType action, DateType32 date,
                             bool isNonPosting) {
    // The right comes before the date, so Refuse gives one reason at most.
    if (!HasFeatureRight(feature, action)) return Refuse(noRight);
    if (isNonPosting || action == userViews) return Result::ok;
    const bool asks = errorMode == permissionTells;
    return Result::Failed(PasswordDateTransAvailable(0, date, date, asks, true))
               ? Refuse(booksAreClosed)
               : Result::ok;
}

bool ReportsPermissionAvailable(int reportType, UserActionType action) {
    // Refuse returns a failure, so its side of the condition is false; it is called for the
    // message.
    return HasFeatureRight(ReportToFeature(reportType), action) || !Result::Failed(Refuse(noRight));
}
