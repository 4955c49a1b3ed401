// The numbers of new records. A damaged file can have lost the last records of a table, and what
// named one of them would name a new record with its number. So the file keeps the highest number
// that each table has given.
#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "platform/filewarden/database.h"

namespace DBMgr {

// A statement that answers a number which no record of the table has, or ever had, in `column`. It
// is another one each time, and one more than `most` when none is left.
std::string SqlForNewNumber(const std::string& table, const std::string& column,
                            std::int64_t most = std::numeric_limits<int>::max() - 1);

// Keeps the highest numbers that the tables have, unless the file has such numbers already: older
// versions and upgrades add records without them.
Util::Status NoteNumbers(Database& database, const std::vector<std::string>& tables,
                         const std::string& column);

}  // namespace DBMgr
