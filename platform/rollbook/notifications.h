// What the engine tells about list elements, and what it asks before it changes one.
#pragma once

#include "platform/rollbook/types.h"
#include "platform/toolbench/approve.h"
#include "platform/toolbench/notify.h"

class CAbstractEdListElement;
class EdListTag;
struct EdListItemHdrTag;

enum EdListNotifyMsg : std::int32_t {
    elementChanged = 0,
    elementDeleted = 1,
    elementMerged = 2,
    elementMerging = 3,     // its references are about to move to the other element
    elementRemoved = 5,     // follows each elementDeleted, for those who keep a row or a log
    elementMaintained = 6,  // only what users don't edit has changed, such as its balance
};

// Sent once for each change, inside the transaction that makes it. Another user's change is told
// after the operation in which the list cache took it over. List and element may be missing.
struct CNotifyDataEdListElement {
    EdListNotifyMsg m_kind;
    EdListTag* m_list;
    CAbstractEdListElement* m_element;
    CAbstractEdListElement* m_survivor = nullptr;  // of a merge
    bool m_isNew = false;
    // What has become different in an element that was there before.
    bool m_isHiddenChanged = false;
    bool m_isToBeDeletedChanged = false;
    const CAbstractEdListElement* m_oldParent = nullptr;  // null for one that had none
    // Another user's program made the change, and has written what follows from it.
    bool m_isForeign = false;

    // Tells the subscribers of this type, and then those of the next one.
    void NotifyAll() const;
};

// The same for forms and windows, which hear last. When what they were told is rolled back, they
// hear of a change of its list, without an element.
struct CNotifyDataEdListElementForUI : CNotifyDataEdListElement {};

// A save is about to write the element, inside the transaction and after all questions.
struct CNotifyDataEdListElementSaving {
    const CAbstractEdListElement* m_element;
};

// Tells of an element that was written, whose row had the header `before`.
void EdListNotifyWritten(CAbstractEdListElement& element, const EdListItemHdrTag& before,
                         EdListNotifyMsg kind = elementChanged);

// For the list cache, which has just taken over a row from the file. That may happen in the middle
// of anything, so the notification waits in the queue of delayed messages.
void EdListNoteForeignChange(EdListTag& list, int recNum, const EdListItemHdrTag& before);
// Sends those that wait, or drops them.
void EdListNotifyForeignChanges();
void EdListDropNotifications();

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
        saveMemorized = 26,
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
