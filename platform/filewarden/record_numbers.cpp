#include "platform/filewarden/record_numbers.h"

#include "platform/filewarden/company_file.h"

namespace DBMgr {
namespace {

const TableDefinition numbers(
    "CREATE TABLE IF NOT EXISTS record_numbers (table_name TEXT PRIMARY KEY, highest BIGINT)");

// A number that lies farther behind the last record comes from other damage.
constexpr int mostLost = 100'000;

Statement PrepareNote(Database& database, const std::string& table, std::int64_t highest) {
    Statement note = database.Prepare(
        "INSERT INTO record_numbers (table_name, highest) VALUES (?, ?)"
        " ON CONFLICT (table_name) DO UPDATE SET highest = excluded.highest");
    note.BindText(1, table);
    note.Bind(2, highest);
    return note;
}

}  // namespace

Util::Status FindNextNumber(Database& database, const std::string& table, const std::string& column,
                            std::int64_t& number, std::int64_t most) {
    Statement known =
        database.Prepare("SELECT (SELECT MAX(" + column + ") FROM " + table + " WHERE " + column +
                         " BETWEEN 0 AND ?), (SELECT highest FROM record_numbers"
                         " WHERE table_name = ?)");
    known.Bind(1, most);
    known.BindText(2, table);
    if (!known.Next()) return known.GetStatus();
    const std::int64_t last = known.GetInt(0), highest = known.GetInt(1);
    const bool hasLostSome = highest > last && highest - last <= mostLost;
    const std::int64_t next = (hasLostSome ? highest : last) + 1;
    if (next > most) return {Result::fail, "This list is full."};
    number = next;
    return {};
}

Util::Status IssueNumber(Database& database, const std::string& table, const std::string& column,
                         std::int64_t& number, std::int64_t most) {
    const Util::Status found = FindNextNumber(database, table, column, number, most);
    return found.Succeeded() ? PrepareNote(database, table, number).Run() : found;
}

Util::Status NoteNumbers(Database& database, std::map<std::string, std::int64_t> highest) {
    Statement noted = database.Prepare("SELECT table_name, highest FROM record_numbers");
    while (noted.Next()) {
        const auto found = highest.find(noted.GetText(0));
        if (found != highest.end() && found->second <= noted.GetInt(1)) highest.erase(found);
    }
    if (highest.empty() || noted.GetStatus().Failed()) return noted.GetStatus();
    if (const Util::Status begun = database.Begin(); begun.Failed()) return begun;
    for (const auto& [table, number] : highest) {
        PrepareNote(database, table, number).RunInTransaction();
    }
    return database.Commit();
}

}  // namespace DBMgr
