// The orders in which lists stand: negative, zero or positive as the first element sorts before,
// with or after the second. Deleted elements come last.
#pragma once

class CAbstractEdListElement;

int ShipCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int PayMethCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int PayMethViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
