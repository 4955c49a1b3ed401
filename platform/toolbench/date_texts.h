// Dates as texts that don't come from people.
#pragma once

#include "platform/toolbench/dates.h"

// For texts that company files keep and libraries pass to each other: the month comes first in
// every country, as in 03/15/2027.
std::string DateToKeptText(DateType32 date);
bool KeptTextToDate(const char* text, DateType32& date);

// What messages name as an example, as people write it.
inline std::string ExampleDate() { return DateToString({31, 12, 2025}); }
