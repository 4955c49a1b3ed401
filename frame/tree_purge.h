// The purge of a list with levels.
#pragma once

#include <functional>

#include "platform/rollbook/list.h"

namespace TreeList {

// Notes that the element is in use. False when there is no need to follow what it names: it was
// noted before, has no record, or its list takes no part. `kind` names a deleted one in the log.
bool NoteFirstUse(const CAbstractEdListElement& element, EdListPurgeTag* purge, const char* kind);

// Deletes those of the unused elements which `mayGo` lets go, the deepest first, so that none goes
// before its parts. The attributes of the others are cleaned.
void DeleteUnused(EdListTag* list, const EdListPurgeTag& purge,
                  const std::function<bool(const CAbstractEdListElement&)>& mayGo);

}  // namespace TreeList
