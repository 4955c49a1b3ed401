// The SQLite side of database.h, for this folder alone.
#pragma once

#include <memory>
#include <string>

#include "platform/filewarden/database.h"

namespace DBMgr {

enum class OpenMode { existing, create };

// Null on failure. The file is closed when the answer and every statement of it are gone.
std::shared_ptr<Database> OpenDatabase(const std::string& path, OpenMode mode,
                                       Util::Status& status);

// Ends what is half read. Statements that outlive the closing of their file answer a failure.
void EndDatabase(Database& database);

// From now on, the database answers failures once its file doesn't continue what was read of it.
// For a company file, when it has its tables.
Util::Status KeepHistory(Database& database);

// For a file that was opened, and is no longer where it was then.
Util::Status RefuseMovedFile();
// For one that is there, but is a copy of another state.
Util::Status RefuseReplacedFile(const std::string& path);

}  // namespace DBMgr
