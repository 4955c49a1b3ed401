// Giving an element another place in a list with levels. The list is asked first, and may merge the
// element into one of its name that is there already; then the element is saved by all the rules of
// a save, and its parts go with it. Each answers false, after the person was told why, when the
// element stays where it is.
#pragma once

#include "platform/rollbook/list.h"

// Puts the element below `parent`, or for 0 at the top level.
bool EdListDoMove(EdListTag* list, short view, int recNum, int parent);

// Puts the element one level down, below the one before it that has the same parent. `hideType`
// says whether inactive elements count, as in EdListViewIter.
bool EdListDoIndent(EdListTag* list, short view, int recNum, short hideType);
// Puts the element one level up, beside its parent.
bool EdListDoOutdent(EdListTag* list, short view, int recNum);
