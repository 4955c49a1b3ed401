// The way back from upgrade.h: records are packed as a company file of an older version holds them.
#pragma once

#include <cstddef>
#include <span>

#include "platform/basekit/status.h"

class EdListTag;
class IDBManager;

// Has each record of the list in the open company file, deleted ones too, write itself into the
// target: all of them, or none.
Util::Status EdListReverseMigrate(EdListTag* list, IDBManager& target);

// In the place of the one that the file has under these numbers.
Util::Status StoreOldRecord(IDBManager& file, int list, int recNum,
                            std::span<const std::byte> bytes);
