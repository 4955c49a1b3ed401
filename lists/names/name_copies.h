// Names that begin as copies of others: a new job, the next one in a form, the customer that is put
// above its first job.
#pragma once

struct NameType;

// Empties what belongs to the one name alone: its money, notes, documents, card and identifiers.
void DropWhatIsOfOneName(NameType& record);
