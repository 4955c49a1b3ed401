// Elements that a damaged file has put below themselves, too deep, or below one that is gone.
#pragma once

class CAbstractEdListElement;
class EdListTag;

// Whether what the record belongs to is gone, belongs to it, or lies too deep to have parts. What
// lies below such a record has not lost its place.
bool EdListHasLostPlace(EdListTag* list, int recNum);

// Whether the element has a place, and the level that belongs to it, by which lists indent it.
// `fix` corrects the level.
bool EdListHasSoundPlace(CAbstractEdListElement& element, bool fix);

// Brings all that have lost their place to the top level, with their parts.
void EdListBringToTopLevel(EdListTag* list);
