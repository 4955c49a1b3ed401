// The elements of all lists that name another element: a name its terms, an item its class. Which
// fields do so is told by the lists' layout tables.
#pragma once

#include "platform/basekit/status.h"

class CAbstractEdListElement;

// That something is part of the element doesn't count. True as well when the file can't be read.
bool IsNamedInLists(const CAbstractEdListElement& element);
// The same as a refusal to delete the element, which says what names it.
Util::Status CheckNotNamedInLists(const CAbstractEdListElement& element);
// Refuses a record that has come to name an element which is deleted or never was there. Inside a
// transaction the answer holds until its end.
Util::Status CheckNamedElements(const CAbstractEdListElement& element);
// The record number that the element's record has for its parent, whether there is one or not.
int GetParentOfRecord(const CAbstractEdListElement& element);
// Puts the survivor in the place of the merged element, in all elements or in none. A survivor
// without a record leaves the fields empty.
Util::Status ReplaceInLists(const CAbstractEdListElement& merged,
                            const CAbstractEdListElement& survivor);
