/*
 * Picks the number for a new record from two sources: the highest one in the table and the highest
 * one noted for it. A number handed out goes first into a temporary table, which only this
 * connection sees, and KeepIssuedNumbers moves it into the company file before the outermost
 * commit. NoteNumbers feeds the same path with numbers of records that were added without being
 * issued.
 */
#include "platform/filewarden/record_numbers.h"

#include <utility>

#include "platform/filewarden/active_file.h"

namespace DBMgr {
namespace {

// The primary key is what the ON CONFLICT clauses below rely on, here and in the temporary table.
const TableDefinition kept(
    "CREATE TABLE IF NOT EXISTS record_numbers (table_name TEXT PRIMARY KEY, highest BIGINT)");
// Those of the current transaction, which go with what is rolled back. In the file itself they
// would be one more page that each inner transaction has to be able to restore.
const TableDefinition issued(
    "CREATE TEMP TABLE IF NOT EXISTS issued_numbers (table_name TEXT PRIMARY KEY, highest BIGINT)");

// A number that lies farther behind the last record comes from other damage.
constexpr int mostLost = 100'000;

// Each with a query for the highest number that it has or had.
std::map<std::string, std::string>& NumberedTables() {
    // Static inside the function, so that a NumberedTable constructed before this file's own
    // objects still finds the map ready.
    static std::map<std::string, std::string> tables;
    return tables;
}

Statement PrepareNote(Database& database, const std::string& table, std::int64_t highest) {
    Statement note = database.Prepare(
        "INSERT INTO issued_numbers (table_name, highest) VALUES (?, ?)"
        " ON CONFLICT (table_name) DO UPDATE SET highest = excluded.highest");
    note.BindText(1, table);
    note.Bind(2, highest);
    return note;
}

}  // namespace

Util::Status FindNextNumber(Database& database, const std::string& table, const std::string& column,
                            std::int64_t& number, std::int64_t most) {
    // Numbers outside 0 to `most` are passed over, so a single damaged one can't fill the list.
    // The issued number comes before the kept one, as it is the newer of the two during a
    // transaction.
    Statement known =
        database.Prepare("SELECT (SELECT MAX(" + column + ") FROM " + table + " WHERE " + column +
                         " BETWEEN 0 AND ?), COALESCE("
                         "(SELECT highest FROM issued_numbers WHERE table_name = ?),"
                         " (SELECT highest FROM record_numbers WHERE table_name = ?))");
    known.Bind(1, most);
    known.BindText(2, table);
    known.BindText(3, table);
    if (!known.Next()) return known.GetStatus();
    const std::int64_t last = known.GetInt(0), highest = known.GetInt(1);
    // With 40 as the last record and 43 noted, 44 is next. With 200000 noted, the gap exceeds
    // mostLost and 41 is next.
    const bool hasLostSome = highest > last && highest - last <= mostLost;
    const std::int64_t next = (hasLostSome ? highest : last) + 1;
    if (next > most) return {Result::fail, "This list is full."};
    number = next;
    return {};
}

Util::Status IssueNumber(Database& database, const std::string& table, const std::string& column,
                         std::int64_t& number, std::int64_t most) {
    const Util::Status found = FindNextNumber(database, table, column, number, most);
    // Noted before the record exists, so a second call in the same transaction gets another
    // number.
    return found.Succeeded() ? PrepareNote(database, table, number).Run() : found;
}

NumberedTable::NumberedTable(std::string name, const std::string& naming)
    : m_name(std::move(name)) {
    NumberedTables()[m_name] =
        "SELECT MAX(id) FROM (SELECT MAX(id) AS id FROM " + m_name + " UNION ALL " + naming + ")";
}

Util::Status NumberedTable::IssueNumber(std::int64_t& number) const {
    return DBMgr::IssueNumber(ActiveDatabase(), m_name, "id", number);
}

Util::Status ReadNumbers(Database& database, std::map<std::string, std::int64_t>& highest) {
    Statement kept = database.Prepare("SELECT table_name, highest FROM record_numbers");
    while (kept.Next()) highest[kept.GetText(0)] = kept.GetInt(1);
    return kept.GetStatus();
}

Util::Status NoteNumbers(Database& database, std::map<std::string, std::int64_t> highest) {
    const auto forgetKnown = [&] {
        std::map<std::string, std::int64_t> known;
        const Util::Status status = ReadNumbers(database, known);
        std::erase_if(highest, [&](const auto& table) {
            const auto found = known.find(table.first);
            return found != known.end() && table.second <= found->second;
        });
        return status;
    };
    // When the file already knows every number passed in, no transaction is begun and the other
    // tables aren't looked at.
    if (const Util::Status read = forgetKnown(); highest.empty() || read.Failed()) return read;
    if (const Util::Status begun = database.Begin(); begun.Failed()) return begun;
    for (const auto& [table, query] : NumberedTables()) {
        Statement last = database.Prepare(query);
        if (last.Next() && last.GetInt(0) > 0) highest[table] = last.GetInt(0);
    }
    // Another user may have added more by now.
    forgetKnown().LogFailure();
    // The note replaces what is kept even by a lower number: without the second look, 12 would
    // overwrite a 15 saved meanwhile.
    for (const auto& [table, number] : highest) {
        PrepareNote(database, table, number).RunInTransaction();
    }
    return database.Commit();
}

Util::Status KeepIssuedNumbers(Database& database) {
    // Other databases have no such tables.
    if (!IsActiveDatabase(&database)) return {};
    // A commit that issued nothing ends here without writing to the file.
    if (Statement any = database.Prepare("SELECT 1 FROM issued_numbers LIMIT 1"); !any.Next())
        return any.GetStatus();
    // WHERE TRUE keeps SQLite from reading ON as the condition of a join.
    Statement keep = database.Prepare(
        "INSERT INTO record_numbers (table_name, highest)"
        " SELECT table_name, highest FROM issued_numbers WHERE TRUE"
        " ON CONFLICT (table_name) DO UPDATE SET highest = excluded.highest");
    const Util::Status status = keep.Run();
    // A row left behind would hide higher numbers that other programs keep later.
    return status.Succeeded() ? database.Prepare("DELETE FROM issued_numbers").Run() : status;
}

}  // namespace DBMgr
