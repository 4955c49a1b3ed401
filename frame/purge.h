// What the lists do alike in a purge: first they mark what is in use, then they delete the rest.
#pragma once

#include <functional>

#include "platform/rollbook/element.h"
#include "platform/rollbook/list.h"

namespace ListPurge {

// Notes that the element is in use. False when there is no need to follow what it names: it was
// noted before, has no record, or its list takes no part. `kind` names a deleted one in the log.
bool NoteFirstUse(const CAbstractEdListElement& element, EdListPurgeTag* purge, const char* kind);

// Has the element's own list mark it as used, if there is such an element. False when that fails.
bool MarkUsed(EdListPurgeTag* purge, const CAbstractEdListElement& named);

template <class... Elements>
bool MarkAllUsed(EdListPurgeTag* purge, const Elements&... named) {
    return (MarkUsed(purge, named) && ...);
}

// Deletes those of the unused elements which `mayGo` lets go, the deepest first, so that none goes
// before its parts. The attributes of the others are cleaned.
void DeleteUnused(EdListTag* list, const EdListPurgeTag& purge,
                  const std::function<bool(const CAbstractEdListElement&)>& mayGo);

}  // namespace ListPurge
