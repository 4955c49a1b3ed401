// What lists ask of the preferences all the time. It can be asked while no company file is open.
#pragma once

#include "platform/choicebook/prefs.h"

// Those of a new company while no file is open.
const PrefsTag& Preferences();

// Whether the company works in several currencies.
bool UsesCurrencies();
// The record number; 0 for none.
int HomeCurrencyId();
