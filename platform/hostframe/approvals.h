// What a user may do: other modules of the application can refuse it, and say why themselves.
#pragma once

#include "platform/toolbench/approve.h"

class CAbstractEdListElement;

// Asked before a feature of the application starts.
struct ApproveLaunchFeature {
    int m_feature;
    int m_userAction = 0;
    bool m_flag = true;

    Util::Status ApproveAll() const { return Approve<ApproveLaunchFeature>::ApproveAll(this); }
};

// Asked before a user does something to an element of a list.
struct ApproveListAction {
    enum Action : int { add = 4 };

    int m_listType;
    short m_view;
    int m_action;
    const CAbstractEdListElement* m_element;
};
inline bool ListPermissionAvailable(int listType, short view, int action,
                                    const CAbstractEdListElement* element, bool, int) {
    const ApproveListAction asked{listType, view, action, element};
    return Approve<ApproveListAction>::ApproveAll(&asked).Succeeded();
}
