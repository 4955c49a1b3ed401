// What keeps a currency from being turned into another one, or from being the only one.
#pragma once

#include "lists/currency/el_ccurrency.h"

// Whether anything that the company has entered would mean something else in another currency. True
// as well when nobody can tell.
bool HasAmounts(const CCurrency& currency);
