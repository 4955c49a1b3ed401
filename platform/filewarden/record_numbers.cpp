#include "platform/filewarden/record_numbers.h"

#include "platform/filewarden/company_file.h"

namespace DBMgr {
namespace {

const TableDefinition numbers(
    "CREATE TABLE IF NOT EXISTS record_numbers (table_name TEXT PRIMARY KEY, highest BIGINT)");

// A number that lies farther behind the last record comes from other damage.
constexpr int mostLost = 100'000;

}  // namespace

std::string SqlForNewNumber(const std::string& table, const std::string& column,
                            std::int64_t most) {
    const std::string limit = std::to_string(most);
    return "INSERT INTO record_numbers (table_name, highest) VALUES ('" + table +
           "', COALESCE((SELECT MAX(" + column + ") FROM " + table + " WHERE " + column +
           " BETWEEN 0 AND " + limit +
           "), 0) + 1) ON CONFLICT (table_name) DO UPDATE SET highest = CASE"
           " WHEN record_numbers.highest BETWEEN excluded.highest AND excluded.highest + " +
           std::to_string(mostLost) + " AND record_numbers.highest < " + limit +
           " THEN record_numbers.highest + 1 ELSE excluded.highest END RETURNING highest";
}

Util::Status NoteNumbers(Database& database, const std::vector<std::string>& tables,
                         const std::string& column) {
    Statement noted = database.Prepare("SELECT COUNT(*) FROM record_numbers");
    if (noted.Next() && noted.GetInt(0) >= std::ssize(tables)) return {};
    if (const Util::Status status = noted.Run(); status.Failed()) return status;
    std::string all;
    for (const std::string& table : tables) {
        all += (all.empty() ? "SELECT '" : " UNION ALL SELECT '") + table + "', (SELECT MAX(" +
               column + ") FROM " + table + ")";
    }
    return database.Execute("INSERT INTO record_numbers (table_name, highest) SELECT * FROM (" +
                            all + ") AS found WHERE TRUE ON CONFLICT (table_name) DO NOTHING");
}

}  // namespace DBMgr
