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

inline constexpr char namedNowhere[] = "SELECT 0";

// A table of every company file that is no list's, with its numbers in the column `id`. A static
// object declares it. `naming` asks another table for the highest number that it names.
class NumberedTable {
  public:
    explicit NumberedTable(std::string name, const std::string& naming = namedNowhere);
    // In the open company file.
    Util::Status IssueNumber(std::int64_t& number) const;

  private:
    std::string m_name;
};

// The highest numbers that the file keeps, by table. One of an older version keeps none.
Util::Status ReadNumbers(Database& database, std::map<std::string, std::int64_t>& highest);

// Keeps the highest numbers that the lists' tables have, where the file knows none or a lower one:
// upgrades and older versions add records without IssueNumber. Then those of the other tables are
// kept too.
Util::Status NoteNumbers(Database& database, std::map<std::string, std::int64_t> highest);

// For the outermost Commit, when nothing more is written: has the file keep what was issued.
Util::Status KeepIssuedNumbers(Database& database);

}  // namespace DBMgr
