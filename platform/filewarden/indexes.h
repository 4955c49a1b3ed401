// Indexes of the company file, which every program makes sure of when it opens the file.
#pragma once

#include <string>

#include "platform/filewarden/database.h"

namespace DBMgr {

enum class IndexKind { plain, unique };

// Unless there is one of that name. `on` is the table with its columns, and any condition.
Util::Status MakeIndex(Database& database, const std::string& name, const std::string& on,
                       IndexKind kind = IndexKind::plain);

}  // namespace DBMgr
