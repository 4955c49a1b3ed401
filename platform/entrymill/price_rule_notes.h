// The notes that say which price rules were applied to a line
// (platform/rowcellar/price_rule_rows.h). A copy of a transaction has those of its original, until
// price rules are applied to it.
#pragma once

#include <string>

class TargType;

// Whether another line in the file has the same note.
bool SharesPriceRuleNote(const TargType& line);

// For this folder alone, inside a database transaction: deletes the notes, but for `kept`, that no
// lines have beside those whose `column` holds the value.
void DeletePriceRuleNotes(const std::string& column, int value, int kept = 0);
