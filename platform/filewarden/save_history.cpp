#include "platform/filewarden/save_history.h"

#include <random>

#include "platform/filewarden/company_file.h"

namespace DBMgr {
namespace {

// There is always a save, so that the file is told from backups of versions that noted none.
const TableDefinition table([](Database& database) {
    const Util::Status made = database.Execute(
        "CREATE TABLE IF NOT EXISTS saves (number INTEGER PRIMARY KEY, program BIGINT NOT NULL)");
    if (made.Failed()) return made;
    if (Statement any = database.Prepare("SELECT 1 FROM saves"); any.Next()) return Util::Status();
    return database.Execute(
        "INSERT INTO saves (number, program)"
        " SELECT 1, random() WHERE NOT EXISTS (SELECT 1 FROM saves)");
});

// No company file is ever saved so often. A number beyond that is damaged, and counts for none.
constexpr std::int64_t mostSaves = std::int64_t{1} << 62;

bool HasTable(Database& database) {
    Statement found = database.Prepare("SELECT 1 FROM sqlite_schema WHERE name = 'saves'");
    return found.Next() || found.GetStatus().Failed();
}

}  // namespace

SaveHistory::SaveHistory() {
    std::random_device random;
    m_own.program = std::uniform_int_distribution<std::int64_t>()(random);
}

Util::Status SaveHistory::Follow(Database& database) {
    Statement saves = database.Prepare(
        "SELECT number, program FROM saves WHERE number BETWEEN ? AND ? ORDER BY number DESC");
    saves.Bind(1, m_newest.number);
    saves.Bind(2, mostSaves);
    Save newest;
    bool continues = m_newest.number == 0;
    while (saves.Next()) {
        const Save save{saves.GetInt(0), saves.GetInt(1)};
        if (newest.number == 0) newest = save;
        continues = continues || save.program == m_newest.program;
        if (continues) break;
    }
    if (saves.GetStatus().Failed() && HasTable(database)) return saves.GetStatus();
    if (continues) {
        m_newest = newest;
    } else {
        m_isBroken = true;
    }
    return {};
}

void SaveHistory::Add(Database& database) {
    const std::int64_t last = m_own.number, changes = database.OwnChanges();
    m_newest = m_own = {m_newest.number + 1, m_own.program};
    Statement move = database.Prepare("UPDATE saves SET number = ? WHERE number = ?");
    move.Bind(1, m_own.number);
    move.Bind(2, last);
    move.RunInTransaction();
    if (database.OwnChanges() != changes) return;

    Statement add = database.Prepare("INSERT INTO saves (number, program) VALUES (?, ?)");
    add.Bind(1, m_own.number);
    add.Bind(2, m_own.program);
    add.RunInTransaction();
    // A program that is idle while so many others save takes the file for another one. A script
    // that saves each minute starts as many in two months.
    constexpr std::int64_t mostPrograms = 100'000;
    Statement forget = database.Prepare(
        "DELETE FROM saves WHERE number <="
        " (SELECT number FROM saves ORDER BY number DESC LIMIT 1 OFFSET ?)");
    forget.Bind(1, mostPrograms);
    forget.RunInTransaction();
}

}  // namespace DBMgr
