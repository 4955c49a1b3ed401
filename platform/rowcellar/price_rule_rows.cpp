/*
 * Stores the notes of price rules in a table of the company file, and custom field entries in a
 * temporary one. A new note gets its id inside a transaction and is then written by the same
 * upsert that serves later updates. The temporary table is made by the call that empties it, so
 * that call has to precede the first insert.
 */
#include "platform/rowcellar/price_rule_rows.h"

#include "platform/filewarden/company_file.h"

namespace {

const DBMgr::TableDefinition notes(
    "CREATE TABLE IF NOT EXISTS price_rule_notes (note_id INTEGER PRIMARY KEY,"
    " note TEXT NOT NULL)");

}  // namespace

Util::Status RowcellarPriceRuleNoteEditListElement::Load() {
    DBMgr::Statement found =
        DBMgr::Prepare("SELECT note FROM price_rule_notes WHERE note_id = ?", {m_id});
    if (found.Next()) {
        m_note = found.GetText(0);
        return {};
    }
    // Without a row, the status tells a failed read from a note that isn't there.
    if (found.GetStatus().Failed()) return found.GetStatus();
    return {Result::fail, "There is no such note of price rules."};
}

Util::Status RowcellarPriceRuleNoteEditListElement::Add() {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    // Copies of a transaction may still name notes that went with their original.
    DBMgr::Statement last = DBMgr::Prepare(
        "SELECT MAX(id) FROM (SELECT MAX(note_id) AS id FROM price_rule_notes UNION ALL"
        " SELECT MAX(price_rule_note) FROM transaction_lines WHERE price_rule_note <> 0)");
    if (!last.Next()) return last.GetStatus();
    // If the highest note is 7 but a line still names 9, the new id is 10. The id is tried on a
    // second object, so this one keeps its old id unless the commit succeeds.
    const RowcellarPriceRuleNoteEditListElement added(static_cast<int>(last.GetInt(0)) + 1, m_note);
    last.Reset();
    Util::Status status = added.Update();
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Succeeded()) m_id = added.m_id;
    return status;
}

Util::Status RowcellarPriceRuleNoteEditListElement::Update() const {
    DBMgr::Statement write = DBMgr::Prepare(
        "INSERT INTO price_rule_notes (note_id, note) VALUES (?, ?)"
        " ON CONFLICT (note_id) DO UPDATE SET note = excluded.note",
        {m_id});
    write.BindText(2, m_note);
    return write.Run();
}

Util::Status DBPriceRuleCustomField::DBCustFieldDelete() {
    const Util::Status made = DBMgr::Prepare(std::string("CREATE TEMP TABLE IF NOT EXISTS ") +
                                             table + " (field INTEGER, entry TEXT)")
                                  .Run();
    // The table may be left from an earlier search, so it is emptied as well.
    return made.Failed() ? made : DBMgr::Prepare(std::string("DELETE FROM ") + table).Run();
}

Util::Status DBPriceRuleCustomField::DBCustFieldInsert(int globalIndex, const char* text) {
    DBMgr::Statement insert =
        DBMgr::Prepare(std::string("INSERT INTO ") + table + " VALUES (?, ?)", {globalIndex});
    insert.BindText(2, text);
    return insert.Run();
}
