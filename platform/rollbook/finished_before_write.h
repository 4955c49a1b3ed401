// Most elements finish an edit when their record is written and has its number. An element class
// that also derives from this one finishes it before, inside the same transaction, so that its
// record is written once. The flag of its FinishSeparateEdit is always set.
#pragma once

#include "platform/rollbook/list.h"

class FinishedBeforeWrite {
  public:
    // The save has failed after FinishSeparateEdit, and may be tried again.
    virtual void UndoFinish() = 0;

  protected:
    ~FinishedBeforeWrite() = default;
};

// The record number that the next new element gets. Inside the transaction that writes that
// element, nobody else can take it.
inline int GetNextAvailableEdListRecNum(EdListTag* list) { return list->GetFileCount() + 1; }
