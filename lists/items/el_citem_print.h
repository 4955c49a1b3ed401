// The texts of an item for printing and searching, with tabs between them. Every item has the same
// texts in the same places, and those that don't apply to it are empty. The caller frees the
// answers through the memory manager.
#pragma once

#include "platform/basekit/baltype.h"

class CItem;

// A cost or a price in the form in which it is shown: as money, unless that would round it.
BalType AsMoneyIfExact(const BalType& amount);

// 76 texts.
char* BuildItemPrintStrings(const CItem& item);
// 74 texts: name, type, three lines of description and, last but one, the quantity. Null, after a
// failed check, for a component that isn't kept in stock.
char* BuildAssemblyComponentPrintStrings(const CItem& cItem, BalType quantity);
