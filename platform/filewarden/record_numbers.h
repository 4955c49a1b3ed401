// The numbers of new records. A damaged file can have lost the last records of a table, and what
// named one of them would name a new record with its number. So the file keeps the highest number
// that each table has given.
#pragma once

#include <cstdint>
#include <limits>
#include <map>
#include <string>

#include "platform/filewarden/database.h"

namespace DBMgr {

// Gives `number` one that no record of the table has, or ever had, in `column`. Needs a
// transaction.
Util::Status IssueNumber(Database& database, const std::string& table, const std::string& column,
                         std::int64_t& number, std::int64_t most = std::numeric_limits<int>::max());
// The number that will be issued next.
Util::Status FindNextNumber(Database& database, const std::string& table, const std::string& column,
                            std::int64_t& number, std::int64_t most);

// Keeps the highest numbers that tables have, where the file knows none or a lower one: upgrades
// and older versions add records without IssueNumber.
Util::Status NoteNumbers(Database& database, std::map<std::string, std::int64_t> highest);

}  // namespace DBMgr
