// What the engine tells about list elements, and what it asks before it changes one.
#pragma once

#include "platform/rollbook/types.h"
#include "platform/toolbench/approve.h"
#include "platform/toolbench/notify.h"

class CAbstractEdListElement;
class EdListTag;

enum EdListNotifyMsg : std::int32_t {
    elementChanged = 0,
    elementDeleted = 1,
    elementMerged = 2,
    elementMerging = 3,  // its references are about to move to the other element
};

// Sent inside the transaction that changes the element.
struct CNotifyDataEdListElement {
    EdListNotifyMsg m_kind;
    EdListTag* m_list;
    CAbstractEdListElement* m_element;
    CAbstractEdListElement* m_survivor = nullptr;  // of a merge
    bool m_isNew = false;
    // What has become different in an element that was there before.
    bool m_isHiddenChanged = false;
    bool m_isToBeDeletedChanged = false;
};

// An element is being shown in an edit form.
struct CNotifyDataEdListUI {
    CAbstractEdListElement* m_element;
};

// Asks the other modules of the application whether an action on an element may go on. A refusal
// can carry the result code to answer as the long attribute "HRESULT".
struct ApproveDataEdListElement {
    enum Action : std::int32_t {
        save = 0,
        move = 1,
        changeReimbursement = 21,
        changeParent = 22,
        addFromField = 28,
        changeType = 29,
        changeDone = 34,
        showTransactions = 1000,
    };

    std::int32_t m_action;
    CAbstractEdListElement* m_element;
    void* m_data = nullptr;
    bool m_flag = false;
    DeleteState m_deleteState = deleteNow;

    Util::Status ApproveAll() const { return Approve<ApproveDataEdListElement>::ApproveAll(this); }
};
