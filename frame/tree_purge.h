// The purge of a list with levels.
#pragma once

#include <functional>

#include "platform/rollbook/list.h"

namespace TreeList {

// Deletes those of the unused elements which `mayGo` lets go, the deepest first, so that none goes
// before its parts. The attributes of the others are cleaned.
void DeleteUnused(EdListTag* list, const EdListPurgeTag& purge,
                  const std::function<bool(const CAbstractEdListElement&)>& mayGo);

}  // namespace TreeList
