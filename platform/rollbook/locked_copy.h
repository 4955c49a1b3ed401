// A record that code has to itself for a while, as a person has it in a form.
#pragma once

#include <memory>

#include "platform/rollbook/element.h"

// A separate-edit element of the newest record. It holds every write lock that its save will ask
// for, also those that its list adds, for as long as this object lives.
class EdListLockedCopy {
  public:
    // Record number 0 stands for a new element. `info` says why the locks were refused.
    EdListLockedCopy(EdListTag* list, int recNum, LockReturnInfoType* info = nullptr);
    ~EdListLockedCopy() { ReleaseLocks(); }

    // Ahead of time, so that nobody waits while a person is told something.
    void ReleaseLocks();
    explicit operator bool() const { return m_element != nullptr; }
    CAbstractEdListElement& operator*() const { return *m_element; }
    CAbstractEdListElement* operator->() const { return m_element.get(); }

  private:
    std::unique_ptr<CAbstractEdListElement> m_element;
};
