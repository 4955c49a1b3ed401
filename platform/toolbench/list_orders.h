// The orders that several lists share. Each list says in its description which of them it has, or
// brings its own.
#pragma once

class CAbstractEdListElement;

// Negative, zero or positive as the first element sorts before, with or after the second. Deleted
// elements come last.
using ListOrder = int(const CAbstractEdListElement* a, const CAbstractEdListElement* b);

ListOrder CompareByName;
ListOrder CompareByTypeAndName;

// Trees: an element comes before its parts, and these before its next sibling.
ListOrder CompareInTreeByName;
int CompareInTree(const CAbstractEdListElement* a, const CAbstractEdListElement* b,
                  ListOrder* siblings);
