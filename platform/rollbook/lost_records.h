// Records that the company file has lost: they are missing while something names them. Other
// numbers are missing for a good reason, since older versions took purged records out of the file.
#pragma once

#include <vector>

#include "platform/basekit/status.h"

class CAbstractEdListElement;
class EdListTag;
class IDBManager;

// Their numbers, in rising order. The last ones may lie behind all others.
std::vector<int> EdListFindLostRecords(EdListTag& list);

// Has the file keep the last numbers of all lists, also of lost records, so that nothing new gets
// them. Nothing may be added before.
Util::Status EdListNoteLastRecords(IDBManager& file);

// Whether a repair has put it in the place of a lost one: it has no time of creation. What kind it
// had is then for people to say.
bool EdListWasLost(const CAbstractEdListElement& element);

// Whether a record of the list can name elements of the other one.
bool EdListNamesElementsOf(const EdListTag& list, const EdListTag& named);
