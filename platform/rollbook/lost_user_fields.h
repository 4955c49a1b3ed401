// What an element had saved of the users' fields in a transaction that was rolled back, and has
// neither saved again nor given up: it goes with the next save or write.
#pragma once

class CAbstractEdListElement;

bool HasLostUserFields(const CAbstractEdListElement& element);
