// Where the elements of a list with levels stand, as the rows of the list cache tell it. Nothing
// here trusts the company file: in a damaged one an element may lie below itself, or below a record
// that is missing.
#pragma once

#include "platform/rollbook/list.h"

// Whether the list has that record, and not as a deleted one.
inline bool EdListHasElement(EdListTag* list, int recNum) {
    const EdListItemHdrTag* header = EdListGetElementHeader(list, recNum);
    return header && header->change != 0 && !header->GetDeleted();
}

// How many elements lie above the record; -1 when it or one of them is missing, or when they are
// more than `deepest`.
int EdListCountParents(EdListTag* list, int recNum, int deepest);

// Tells the person about the elements whose place is damaged, and logs the records that are
// missing. Such elements count as being at the top until they are given another place.
void EdListReportDamage(EdListTag* list);
