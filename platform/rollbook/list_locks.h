// Locks as lists and forms take them: on an element whatever its class, on a whole list; and who
// holds the lock that was refused.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/rollbook/types.h"

class CAbstractEdListElement;
class EdListTag;
class FormWinTag;

// What of an element is locked. Callers combine the bits.
enum EdListLockKind : int { lockWrite = 1, lockInternal = 2, lockUse = 4 };

// Takes all locks of `kind`, or none. A person is told why they are refused; a form that edits the
// element shows its record as it is then. `info` may be null.
bool EdListElementAcquireLock(CAbstractEdListElement* element, int kind, FormWinTag* form, short,
                              LockReturnInfoType* info);
bool EdListElementAcquireLockNoMsg(CAbstractEdListElement* element, int kind, short,
                                   LockReturnInfoType* info);
void EdListElementReleaseLock(CAbstractEdListElement* element, int kind);

// The write lock for as long as the object lives; an element that had it before keeps it.
class ElementWriteLock {
  public:
    explicit ElementWriteLock(CAbstractEdListElement& element, LockReturnInfoType* info = nullptr);
    ~ElementWriteLock();
    ElementWriteLock(const ElementWriteLock&) = delete;
    ElementWriteLock& operator=(const ElementWriteLock&) = delete;
    explicit operator bool() const { return m_granted; }

  private:
    CAbstractEdListElement& m_element;
    const bool m_granted;
};

// Refused while another user edits an element of the list. Taken before the locks of the list's
// elements and given back after them.
bool EdListLockList(LockReturnInfoType* info, EdListTag* list);
void EdListReleaseLockList(EdListTag* list);
// An element's write lock and the lock of its list, both or none.
bool EdListLockElementAndList(CAbstractEdListElement& element, LockReturnInfoType* info);
void EdListReleaseElementAndList(CAbstractEdListElement& element);

// The same for as long as the object lives; waits for a while when it is refused. With no list it
// locks nothing.
class BlockingListLock {
  public:
    explicit BlockingListLock(EdListTag* list);
    ~BlockingListLock();
    BlockingListLock(const BlockingListLock&) = delete;
    BlockingListLock& operator=(const BlockingListLock&) = delete;
    explicit operator bool() const { return m_list != nullptr; }

  private:
    EdListTag* m_list = nullptr;
};

// Write locks on several elements, given back together.
class EdListWriteLockList {
  public:
    EdListWriteLockList() = default;
    ~EdListWriteLockList();
    EdListWriteLockList(const EdListWriteLockList&) = delete;
    EdListWriteLockList& operator=(const EdListWriteLockList&) = delete;

    bool Add(LockReturnInfoType* info, EdListTag* list, int recNum);

  private:
    std::vector<std::unique_ptr<CAbstractEdListElement>> m_elements;
};

// Tells a person, after the current operation, why a lock was refused; not in server mode.
// `form` may be null.
void EdListTellWhyLocked(const LockReturnInfoType& info, EdListTag* list, FormWinTag* form);
// The user who holds the lock that `info` was refused; empty when it has been given back.
std::string WhoHasTheLock(const LockReturnInfoType& info);
// Takes over what other users did to the list before a lock was granted. When that can't be read,
// the lock is worth nothing: the answer is false, and GetLockFailure says why.
[[nodiscard]] bool RefreshUnderLock(EdListTag& list);
// Why the last lock was refused when no element or list stood in the way: another user changes the
// payroll, say. Otherwise a success.
Util::Status GetLockFailure();
// Why the last lock was refused, whatever the reason: a status of the code noWriteLock.
Util::Status ExplainRefusedLock();
// For an element that answers noWriteLock without having asked for the lock: that another one's was
// refused before is no reason.
void ForgetRefusedLockOfOthers(const CAbstractEdListElement& element);
