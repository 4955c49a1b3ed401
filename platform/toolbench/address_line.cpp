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
// Behind a city without a comma.
constexpr string_view americanEnds[] = {"AA 99999", "AA 99999-9999"};
constexpr string_view canadianEnds[] = {"AA A9A 9A9"};

template <std::size_t count>
bool IsAny(const string_view (&patterns)[count], string_view text) {
    return std::ranges::any_of(patterns, [&](string_view pattern) {
        return std::ranges::equal(text, pattern, [](unsigned char c, char kind) -> bool {
            return kind == '9' ? std::isdigit(c) : kind == 'A' ? std::isalpha(c) : c == kind;
        });
    });
}

bool IsState(string_view text) {
    return GetStateTypeFromString(std::string(text).c_str()) != OvEnumerations::STATE_NONE;
}

// The comma behind the city, or the blank where there is none.
std::size_t FindEndOfCity(string_view line) {
    if (const std::size_t comma = line.find(','); comma != line.npos) return comma;
    std::size_t blank = line.find(' ');
    for (; blank != line.npos; blank = line.find(' ', blank + 1)) {
        const string_view behind = line.substr(blank + 1);
        if (IsAny(britishZips, behind) || IsAny(canadianEnds, behind) ||
            (IsAny(americanEnds, behind) && IsState(behind.substr(0, 2)))) {
            break;
        }
    }
    return blank;
}

}  // namespace

string_view WithoutBlanks(string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

bool NeedsState(string_view zip) { return !IsAny(britishZips, zip); }

std::optional<Place> ReadPlace(string_view line) {
    line = WithoutBlanks(line);
    const std::size_t end = FindEndOfCity(line);
    if (end == line.npos) return std::nullopt;
    const string_view behind = WithoutBlanks(line.substr(end + 1));
    // The ZIP code begins with the first word that has a digit.
    const std::size_t digit = std::min(behind.find_first_of("0123456789"), behind.size());
    const std::size_t start =
        digit == behind.size() ? digit : behind.substr(0, digit).find_last_of(' ') + 1;
    const Place place{WithoutBlanks(line.substr(0, end)), WithoutBlanks(behind.substr(0, start)),
                      behind.substr(start)};
    const bool isPlace = place.zip.empty() ? IsState(place.state)
                                           : IsAny(americanAndCanadianZips, place.zip) ||
                                                 IsAny(britishZips, place.zip);
    if (!isPlace || place.city.empty() || place.state.find(',') != place.state.npos) {
        return std::nullopt;
    }
    return place;
}

}  // namespace AddressText
