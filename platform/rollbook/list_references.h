// The elements of all lists that name another element: a name its terms, an item its class. Which
// fields do so is told by the lists' layout tables.
#pragma once

#include "platform/basekit/status.h"

class CAbstractEdListElement;

// That something is part of the element doesn't count. True as well when the file can't be read.
bool IsNamedInLists(const CAbstractEdListElement& element);
// Puts the survivor in the place of the merged element, in all elements or in none.
Util::Status ReplaceInLists(const CAbstractEdListElement& merged,
                            const CAbstractEdListElement& survivor);
