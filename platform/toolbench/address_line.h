// Reads the end of an address line: the ZIP code and the state before it.
#pragma once

#include <cstddef>
#include <cstring>
#include <string_view>

namespace AddressText {

// Cut where it doesn't fit.
template <std::size_t width>
void Put(char (&place)[width], std::string_view text) {
    std::memset(place, 0, width);
    text.copy(place, width - 1);
}

// Without the blanks and commas around it.
std::string_view Trimmed(std::string_view text);
bool HasDigit(std::string_view text);
// A state or province that has the name of a city with such ZIP codes.
bool IsCity(std::string_view state, std::string_view zip);
// An American one with such ZIP codes.
bool IsCodeOfState(std::string_view text, std::string_view zip);
// Of Canada.
bool IsProvince(std::string_view text);
bool IsBritishPostcode(std::string_view text);
// "NV" and "Nevada", "ON" and "Ontario", or the same text.
bool IsSameState(std::string_view a, std::string_view b);
// One may have four digits more, or no blank.
bool IsSameZip(std::string_view a, std::string_view b);

struct Ending {
    std::string_view rest, state, zip;
};
// A known state may also be a province or county.
Ending ReadEnding(std::string_view line, std::string_view knownState = {});

}  // namespace AddressText
