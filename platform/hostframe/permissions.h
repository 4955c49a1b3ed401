// What the current user may do with transactions and reports. Closed books refuse by themselves;
// the module that keeps the users' roles refuses through ApproveFeatureAction.
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/basekit/result.h"
#include "platform/entrymill/view_types.h"

enum UserActionType : int {
    userViews = 0,
    userCreates = 1,
    userPrints = 3,
    userChanges = 5,
    userDeletes = 9,
};

struct ApproveFeatureAction {
    int m_feature;
    UserActionType m_action;
};

// The feature that covers transactions of a kind, 0 for what is no kind; and that of a report.
constexpr int TViewToFeature(TViewType view) {
    constexpr int firstOfTransactions = 2000;
    return view > 0 && view < TVIEW_NONE ? firstOfTransactions + view : 0;
}
constexpr int ReportToFeature(int reportType) {
    constexpr int firstOfReports = 3000;
    return firstOfReports + reportType;
}

// Whether a check that refuses tells the person why.
enum PermissionErrorMode : int { permissionTells = 0, permissionSilent = 1 };
PermissionErrorMode PermissionGetErrorMode();
void PermissionSetErrorMode(PermissionErrorMode mode);

// The mode for as long as the object lives.
class PermissionErrorScope {
  public:
    explicit PermissionErrorScope(PermissionErrorMode mode) { PermissionSetErrorMode(mode); }
    ~PermissionErrorScope() { PermissionSetErrorMode(m_before); }
    PermissionErrorScope(const PermissionErrorScope&) = delete;
    PermissionErrorScope& operator=(const PermissionErrorScope&) = delete;

  private:
    const PermissionErrorMode m_before = PermissionGetErrorMode();
};

// Negative when the user may not do that to a transaction of that date. The closing of the books
// doesn't concern one that posts nothing.
ResultCode PasswordAvailable(int feature, UserActionType action, DateType32 date,
                             bool isNonPosting);
// The same for a transaction that is made from a memorized one.
inline constexpr auto& MEMTXNPasswordAvailable = PasswordAvailable;
// The same for the right alone; nobody is told.
bool HasFeatureRight(int feature, UserActionType action);
inline bool PasswordShowPayrollTrans(TViewType view) {
    return HasFeatureRight(TViewToFeature(view), userViews);
}
bool ReportsPermissionAvailable(int reportType, UserActionType action);

// Between the two the application works for itself, and has all rights. They nest.
void PasswordDisable();
void PasswordEnable();
