/*
 * Reads, writes and expires ship-to addresses. Each write stamps its rows with a change number
 * above the highest in the table, and removal is such a write too, so whoever compares numbers
 * learns of it. The column macros and ForEachText list the same texts in the same order, which
 * lets one visitor fill a row from a select and another bind it to an insert. The writer's number,
 * stored with each change, lets FindForeignEdits leave out what this program wrote itself.
 */
#include "platform/rowcellar/ship_to_rows.h"

#include <algorithm>

#include "platform/filewarden/active_file.h"
#include "platform/rowcellar/row_values.h"

namespace {

const DBMgr::TableDefinition table([](DBMgr::Database& database) {
    return database.MakeTable(
        "ship_to_addresses",
        "id TEXT PRIMARY KEY, name_id INTEGER NOT NULL,"
        " added BIGINT NOT NULL, change BIGINT NOT NULL, expired INTEGER NOT NULL DEFAULT 0,"
        " name TEXT NOT NULL, line_1 TEXT NOT NULL, line_2 TEXT NOT NULL, line_3 TEXT NOT NULL,"
        " line_4 TEXT NOT NULL, line_5 TEXT NOT NULL, city TEXT NOT NULL, state TEXT NOT NULL,"
        " postal_code TEXT NOT NULL, country TEXT NOT NULL",
        {{"origin", "TEXT NOT NULL DEFAULT ''"}, {"writer", "INTEGER NOT NULL DEFAULT 0"}});
});
// The first index serves the rows and the latest change of one name, the second the highest change
// of the whole table, which every write asks for.
const DBMgr::TableDefinition indexes(
    "CREATE INDEX IF NOT EXISTS ship_to_addresses_name ON ship_to_addresses (name_id, change);"
    "CREATE INDEX IF NOT EXISTS ship_to_addresses_change ON ship_to_addresses (change)");

// ForEachText must visit the members in this order. A further column also needs a placeholder and
// an assignment in Update.
#define TEXT_COLUMNS                                                                       \
    "id, name, line_1, line_2, line_3, line_4, line_5, city, state, postal_code, country," \
    " origin"
#define SELECT_ROWS \
    "SELECT name_id, change, " TEXT_COLUMNS " FROM ship_to_addresses WHERE expired = 0"
// Expired rows count as well, so their numbers aren't given out a second time. After 41 comes 42,
// and an empty table starts with 1.
#define NEXT_CHANGE "(SELECT COALESCE(MAX(change), 0) + 1 FROM ship_to_addresses)"
// The writer is the first parameter, ahead of those in the condition that a caller appends. Rows
// that have already expired are passed over and keep their stamp.
#define EXPIRE_ROWS                                                               \
    "UPDATE ship_to_addresses SET writer = ?, expired = 1, change = " NEXT_CHANGE \
    " WHERE expired = 0"

// In the order of their columns.
template <class Visit>
void ForEachText(RowcellarShipToEditElement& row, Visit visit) {
    visit(row.m_abmId);
    visit(row.m_name);
    for (AddressLine& line : row.m_lines) visit(line);
    visit(row.m_city);
    visit(row.m_state);
    visit(row.m_postalCode);
    visit(row.m_country);
    visit(row.m_origin);
}

// Tells this program's rows from those that others write while it has the file open.
std::int64_t GetWriter() {
    const DBMgr::Locks* locks = FileLocks();
    return locks ? locks->GetUserNumber() : 0;
}

// Leading zeros make the order of the texts that of the numbers: 42 becomes seventeen zeros and
// "42". Nineteen digits hold the largest 64-bit number. A negative one is raised to 0, as a minus
// sign would spoil the order.
void MakeStamp(std::int64_t change, char (&stamp)[20]) {
    constexpr std::size_t digits = sizeof stamp - 1;
    const std::string number = std::to_string(std::max<std::int64_t>(change, 0));
    Rowcellar::CopyText(stamp, (std::string(digits - number.size(), '0') + number).c_str());
}

void Take(const DBMgr::Statement& selected, RowcellarShipToEditElement& row) {
    row.m_nameId = static_cast<int>(selected.GetInt(0));
    MakeStamp(selected.GetInt(1), row.m_dbModifiedTms);
    int column = 2;
    // The visitor takes each member by reference to its array, so sizeof gives that member's own
    // width; a pointer would lose it. The texts start at column 2, behind the name and the change.
    ForEachText(row, [&](auto& text) { selected.GetText(column++, text, sizeof text); });
}

}  // namespace

Util::Status RowcellarShipToEditElement::Load(const char* id) {
    DBMgr::Statement row = DBMgr::Prepare(SELECT_ROWS " AND id = ?");
    row.BindText(1, id);
    // An expired row isn't selected, and so counts as missing.
    if (!row.Next()) return row.GetStatus().Failed() ? row.GetStatus() : Rowcellar::NoSuchRow();
    Take(row, *this);
    return {};
}

Util::Status RowcellarShipToEditElement::Add() {
    // The id is replaced before anything is written, so the object has the new one even if the
    // write fails.
    const Util::Status status = Rowcellar::MakeRowId(m_abmId);
    return status.Succeeded() ? Update() : status;
}

Util::Status RowcellarShipToEditElement::Update() {
    // An existing row keeps its "added" number and with it its position in the list. An expired
    // row comes back to life. The stamp in m_dbModifiedTms stays that of the last load.
    DBMgr::Statement write = DBMgr::Prepare(
        "INSERT INTO ship_to_addresses (added, change, writer, name_id, " TEXT_COLUMNS
        ") VALUES (" NEXT_CHANGE ", " NEXT_CHANGE
        ", ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET"
        " change = excluded.change, writer = excluded.writer, expired = 0,"
        " name_id = excluded.name_id, name = excluded.name,"
        " line_1 = excluded.line_1, line_2 = excluded.line_2, line_3 = excluded.line_3,"
        " line_4 = excluded.line_4, line_5 = excluded.line_5, city = excluded.city,"
        " state = excluded.state, postal_code = excluded.postal_code, country = excluded.country,"
        " origin = excluded.origin",
        {GetWriter(), m_nameId});
    // Parameters 1 and 2 are the writer and the name, and the twelve texts take 3 to 14.
    int parameter = 3;
    ForEachText(*this, [&](const char* text) { write.BindText(parameter++, text); });
    return write.Run();
}

Util::Status RowcellarShipToEditElement::Expire() {
    DBMgr::Statement expire = DBMgr::Prepare(EXPIRE_ROWS " AND id = ?", {GetWriter()});
    expire.BindText(2, m_abmId);
    return expire.Run();
}

Util::Status RowcellarShipToList::Load(int nameId) {
    m_rows.clear();
    DBMgr::Statement rows = DBMgr::Prepare(SELECT_ROWS " AND name_id = ? ORDER BY added", {nameId});
    while (rows.Next()) Take(rows, m_rows.emplace_back());
    return rows.GetStatus();
}

Util::Status RowcellarShipToList::GetLatestDbModifiedTms(int nameId, char (&stamp)[20]) {
    *stamp = 0;
    DBMgr::Statement latest =
        DBMgr::Prepare("SELECT MAX(change) FROM ship_to_addresses WHERE name_id = ?", {nameId});
    if (!latest.Next()) return latest.GetStatus();
    // MAX yields a row even when nothing matches, so a null, not a missing row, means that the
    // name never had one. Expired rows are included.
    if (latest.IsNull(0)) return Rowcellar::NoSuchRow();
    MakeStamp(latest.GetInt(0), stamp);
    return {};
}

Util::Status RowcellarShipToList::Expire(int nameId) {
    return DBMgr::Prepare(EXPIRE_ROWS " AND name_id = ?", {GetWriter(), nameId}).Run();
}

Util::Status RowcellarShipToList::FindForeignEdits(IDBManager& file, std::int64_t& lastChange,
                                                   std::vector<int>* nameIds) {
    // Without a vector, the call only raises lastChange to the highest number there is, as a
    // starting point. With one, it looks at the rows changed since. A name with two changed
    // addresses is added twice.
    DBMgr::Statement rows = file.GetDatabase().Prepare(
        nameIds ? "SELECT change, name_id, writer FROM ship_to_addresses WHERE change > ?"
                : "SELECT MAX(change) FROM ship_to_addresses");
    if (nameIds) rows.Bind(1, lastChange);
    // The numbers of what is rolled back are issued again.
    const bool isSettled = !file.GetDatabase().InTransaction();
    while (rows.Next()) {
        const bool isForeign = !nameIds || rows.GetInt(2) != file.GetLocks().GetUserNumber();
        if (nameIds && isForeign) nameIds->push_back(static_cast<int>(rows.GetInt(1)));
        // Own rows in an open transaction don't move the mark. If an own change 11 did and were
        // rolled back, another user's later change 11 would not be above the mark and would be
        // missed.
        if (isForeign || isSettled) lastChange = std::max(lastChange, rows.GetInt(0));
    }
    return rows.GetStatus();
}
