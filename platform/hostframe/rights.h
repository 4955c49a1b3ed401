// What the current user may see and do. Other modules of the application can refuse it: the one
// that keeps the users' roles, for instance. Closed books refuse by themselves (closed_books.h).
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/basekit/result.h"
#include "platform/entrymill/view_types.h"
#include "platform/toolbench/approve.h"

class CAbstractEdListElement;

// Asked before a feature of the application starts. Who refuses says why.
struct ApproveLaunchFeature {
    int m_feature;
    int m_userAction = 0;
    bool m_flag = true;

    Util::Status ApproveAll() const { return Approve<ApproveLaunchFeature>::ApproveAll(this); }
};
// Whether the user may use the feature. Nobody is told.
bool FeaturePermissionAvailable(int feature, int action);

// Asked before a user does something to an element of a list. Who refuses says why.
struct ApproveListAction {
    enum Action : int { add = 4 };

    int m_listType;
    short m_view;
    int m_action;
    const CAbstractEdListElement* m_element;
};
bool ListPermissionAvailable(int listType, short view, int action,
                             const CAbstractEdListElement* element, bool, int);

enum UserActionType : int {
    userViews = 0,
    userCreates = 1,
    userPrints = 3,
    userChanges = 5,
    userDeletes = 9,
};

// Asked before a user does something with transactions of a kind, or with a report.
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

// The right alone; nobody is told.
bool HasFeatureRight(int feature, UserActionType action);
inline bool PasswordShowPayrollTrans(TViewType view) {
    return HasFeatureRight(TViewToFeature(view), userViews);
}
// What employees earn, and their social security numbers.
inline bool PasswordShowPayrollData() { return PasswordShowPayrollTrans(TVIEW_PAYCHECK); }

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
bool ReportsPermissionAvailable(int reportType, UserActionType action);

// Between the two the application works for itself, and has all rights. They nest.
void PasswordDisable();
void PasswordEnable();

// Balances in lists and forms.
bool PasswordShowBalances();
void SetShowBalances(bool shown);

// Sent when the user's rights have changed.
struct CNotifyDataPasswordLevelChange {};
