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

// For a file that was opened, and is no longer where it was then.
Util::Status RefuseMovedFile();

}  // namespace DBMgr
