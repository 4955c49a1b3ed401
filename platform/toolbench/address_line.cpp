#include "platform/toolbench/address_line.h"

#include <algorithm>
#include <cctype>
#include <string>

#include "platform/toolbench/states.h"

using std::string_view;

namespace AddressText {
namespace {

// 9 stands for a digit and A for a letter.
constexpr string_view americanAndCanadianZips[] = {"99999", "99999-9999", "A9A 9A9"};
constexpr string_view britishZips[] = {"A9 9AA",  "A99 9AA",  "A9A 9AA",
                                       "AA9 9AA", "AA99 9AA", "AA9A 9AA"};

template <std::size_t count>
bool IsAny(const string_view (&patterns)[count], string_view text) {
    return std::ranges::any_of(patterns, [&](string_view pattern) {
        return std::ranges::equal(text, pattern, [](unsigned char c, char kind) -> bool {
            return kind == '9' ? std::isdigit(c) : kind == 'A' ? std::isalpha(c) : c == kind;
        });
    });
}

}  // namespace

string_view WithoutBlanks(string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

bool NeedsState(string_view zip) { return !IsAny(britishZips, zip); }

std::optional<Place> ReadPlace(string_view line) {
    const std::size_t comma = line.find(',');
    if (comma == line.npos) return std::nullopt;
    const string_view behind = WithoutBlanks(line.substr(comma + 1));
    // The ZIP code begins with the first word that has a digit.
    const std::size_t digit = std::min(behind.find_first_of("0123456789"), behind.size());
    const std::size_t start =
        digit == behind.size() ? digit : behind.substr(0, digit).find_last_of(' ') + 1;
    const Place place{WithoutBlanks(line.substr(0, comma)), WithoutBlanks(behind.substr(0, start)),
                      behind.substr(start)};
    const bool isPlace =
        place.zip.empty()
            ? GetStateTypeFromString(std::string(place.state).c_str()) != OvEnumerations::STATE_NONE
            : IsAny(americanAndCanadianZips, place.zip) || IsAny(britishZips, place.zip);
    if (!isPlace || place.city.empty() || place.state.find(',') != place.state.npos) {
        return std::nullopt;
    }
    return place;
}

}  // namespace AddressText
