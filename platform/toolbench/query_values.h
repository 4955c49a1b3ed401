// Amounts and dates as the data layer hands them out in the answer to a query: as texts.
#pragma once

#include <string>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"

// Blank for a text that is empty or no number. `form` is as for BalType::FromUnits.
BalType DMBalType(const std::string& text, std::uint8_t form = 0);
// A value that has a column for each of its forms; the first one that isn't empty counts.
BalType DMBalType(const std::string& money, const std::string& percentage,
                  const std::string& quantity);
// From 2024-05-31; the null date for any other text.
DateType32 DMDateType(const std::string& text);
