// Elements that a damaged file has put below themselves, too deep, or below one that is gone.
#pragma once

#include <set>

class CAbstractEdListElement;
class EdListTag;

// Those that have to come to the top level for all to be found from there again. What only lies
// below them comes with them.
std::set<int> EdListFindLostPlaces(EdListTag* list);

// Brings them there, or back to the element that they are known to belong to.
void EdListMendLostPlaces(EdListTag* list);
// Brings one element below `whole`, or for 0 to the top level. False when it stays where it is.
bool EdListReturnTo(EdListTag* list, int recNum, int whole);

// Whether the element has the level that belongs to its place. `fix` corrects it.
bool EdListHasLevelOfPlace(CAbstractEdListElement& element, bool fix);
