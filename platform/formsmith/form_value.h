// What an object of a form holds. Texts are Windows-1252; dates and amounts are texts too. Check
// boxes hold 0 or 1, radio buttons the value of their group, drop-downs the number of the chosen
// entry or the record number of the chosen element, combo boxes their text.
#pragma once

#include <cstdint>
#include <string>
#include <variant>

using FormValue = std::variant<std::int64_t, std::string>;
