/*
 * Finds out whether notes are shared between lines, and deletes those that would lose their last
 * line.
 */
#include "platform/entrymill/price_rule_notes.h"

#include "platform/entrymill/statement.h"
#include "platform/entrymill/transactions.h"

bool SharesPriceRuleNote(const TargType& line) {
    DBMgr::Statement other = PrepareWith(
        "SELECT 1 FROM transaction_lines WHERE price_rule_note = ? AND price_rule_note <> 0 AND"
        " id <> ? LIMIT 1",
        {line.GetPriceRuleNoteID(), line.GetRecNum()});
    // A failed query counts as shared, the cautious answer.
    return other.Next() || other.GetStatus().Failed();
}

// Must run while the lines still hold their notes. For transaction 12, a note also used by 14
// stays.
void DeletePriceRuleNotes(const std::string& column, int value, int kept) {
    PrepareWith(
        "DELETE FROM price_rule_notes WHERE note_id <> ?2 AND note_id IN"
        " (SELECT price_rule_note FROM transaction_lines WHERE " +
            column +
            " = ?1) AND NOT EXISTS (SELECT 1 FROM transaction_lines WHERE"
            " price_rule_note = note_id AND price_rule_note <> 0 AND " +
            column + " <> ?1)",
        {value, kept})
        .RunInTransaction();
}
