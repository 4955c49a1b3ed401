// Looking through a whole list for damage. A list may start a query of its records when it is
// verified; the engine keeps it, and has each element load its record from it.
#pragma once

#include <memory>

#include "platform/rollbook/list.h"
#include "platform/toolbench/dqe_wrapper.h"

class VerifyIfcType;
template <class T>
class UList;

// A place in a query whose first column is the record number, in rising order.
class EdListCursor {
  public:
    static constexpr int noRow = -6042;

    // Goes to the row of the record. Without such a row it stays at a neighbour, and the status is
    // `noRow`.
    Util::Status MoveTo(int recNum);
    // 0 before the first row and after the last.
    int GetRecNum() const { return m_recNum; }

    DQEWrapper m_query;

  private:
    int m_recNum = 0;
};

// The list keeps the cursor until it gets another one or the company file is closed. Null for none.
// It may have one for each view instead; the elements of a view without one are read one by one.
void EdListSetCursor(const EdListTag* list, std::unique_ptr<EdListCursor> cursor, short view = 0);
// That of the view, or else that of the whole list.
EdListCursor* EdListGetCursor(const EdListTag* list, short view = 0);

// Has every element check its record, and when `fix` says so mend what it can and clean its
// attributes; lost records of the list, and those that its elements name, are replaced before. What
// another user is editing stays as it is. What is found goes to the log. Answers how many elements
// have a problem, or that a person has stopped it.
inline constexpr int verifyStopped = -1;
int EdListVerify(EdListTag* list, bool fix, UList<VerifyIfcType>* clients = nullptr);

// Drops the attributes of the list's elements that are not valid. False for a list without any, and
// while other users have the file open.
bool EdListCleanAttributes(EdListTag* list);
