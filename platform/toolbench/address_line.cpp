/*
 * Joins city, state and postcode into one line and reads such a line back. Reading tries the
 * postcode in front first, then the town in front, and the patterns and state names decide whether
 * the pieces make a place. Writing and reading share the rules on where the postcode stands and
 * when a comma follows the state, so a change to one of these affects both. The country and
 * currency of the current company steer them, so the same text can be read differently in another
 * company.
 */
#include "platform/toolbench/address_line.h"

#include <algorithm>
#include <cctype>
#include <span>
#include <string>

#include "platform/basekit/text.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/countries.h"
#include "platform/toolbench/states.h"

using std::string_view;

namespace AddressText {
namespace {

// 9 stands for a digit, A for a letter and Z for a capital one.
constexpr string_view american[] = {"99999", "99999-9999"};
constexpr string_view canadian[] = {"A9A 9A9"};
constexpr string_view british[] = {"A9 9AA",  "A99 9AA",  "A9A 9AA",
                                   "AA9 9AA", "AA99 9AA", "AA9A 9AA"};
constexpr string_view indian[] = {"999999", "999 999"};
// The capitals in "9999 ZZ" matter: "2611 LG" fits, while the start of "1250 de" doesn't.
constexpr string_view european[] = {"9999", "99999", "999 99", "9999 ZZ", "99-999", "9999-999"};
// Behind a town without a comma.
constexpr string_view americanEnds[] = {"AA 99999", "AA 99999-9999"};
constexpr string_view canadianEnds[] = {"AA A9A 9A9"};
constexpr string_view australianEnds[] = {"AA 9999", "AAA 9999"};

// The whole text must fit, with the same length, and a blank or hyphen in a pattern stands for
// itself: "M5V 2T6" fits "A9A 9A9", "M5V2T6" doesn't.
bool IsAny(std::span<const string_view> patterns, string_view text) {
    return std::ranges::any_of(patterns, [&](string_view pattern) {
        return std::ranges::equal(text, pattern, [](unsigned char c, char kind) -> bool {
            return kind == '9'   ? std::isdigit(c)
                   : kind == 'A' ? std::isalpha(c)
                   : kind == 'Z' ? std::isupper(c)
                                 : c == kind;
        });
    });
}

bool IsAmericanState(string_view text) {
    return GetStateTypeFromString(std::string(text).c_str()) != OvEnumerations::STATE_NONE;
}

bool IsAustralianState(string_view text) {
    constexpr string_view states[] = {"ACT", "Australian Capital Territory",
                                      "NSW", "New South Wales",
                                      "NT",  "Northern Territory",
                                      "QLD", "Queensland",
                                      "SA",  "South Australia",
                                      "TAS", "Tasmania",
                                      "VIC", "Victoria",
                                      "WA",  "Western Australia"};
    return std::ranges::any_of(
        states, [&](string_view state) { return Util::EqualIgnoringCase(state, text); });
}

bool IsCompanyInNorthAmerica() { return IsInNorthAmerica(Preferences().GetCountry()); }

// As companies in continental Europe and in Mexico.
bool HasPostcodesBeforeTowns() {
    constexpr string_view currencies[] = {"ALL", "BAM", "CHF", "CZK", "DKK", "EUR", "HUF", "MDL",
                                          "MKD", "MXN", "NOK", "PLN", "RON", "RSD", "SEK"};
    return !IsCompanyInNorthAmerica() &&
           std::ranges::count(currencies, AmountFormats::Of(0).GetCurrencyCode()) != 0;
}

// "Cape Town, Western Cape, 8001": without the comma it could be "Tower B, Flat 1204".
bool HasCommaBehindState(const Place& place) {
    // A state of two capitals can't be mistaken for a word such as "Flat", so "Siena, SI 53100"
    // needs no second comma.
    constexpr string_view abbreviated[] = {"ZZ"};
    return !place.state.empty() && LooksLikeStreet(place) && !IsAny(abbreviated, place.state);
}

// Addresses in America and Australia are written as there.
bool IsPostcodeFirst(const Place& place) {
    return IsAny(european, place.zip) && !IsAmericanState(place.state) &&
           !IsAustralianState(place.state) && HasPostcodesBeforeTowns();
}

// "12 Main St, Salem OR 97301", and outside North America also "12 High St, Leeds LS1 4AP".
bool IsWholeAddress(const Place& place) {
    constexpr string_view code[] = {"AA"};
    // Without a blank, find_last_of gives npos, and adding 1 wraps it to 0. A state that is just
    // "OR" therefore doesn't count as a town with its code, but "Salem OR" does.
    const std::size_t lastWord = place.state.find_last_of(' ') + 1;
    const bool hasTownBeforeCode = lastWord > 0 && IsAny(code, place.state.substr(lastWord));
    // "Praha 5, 150 00" has none.
    const std::size_t digit = place.city.find_first_of("0123456789");
    // A number at the start of the city is a house number. Further on it counts only if a state
    // follows, which here would be the town behind a street.
    const bool hasHouse = digit == 0 || (digit != place.city.npos && !place.state.empty());
    return hasTownBeforeCode || (hasHouse && !IsCompanyInNorthAmerica());
}

// "6300 Zug", "2611 LG Delft" or "53100 Siena, SI".
std::optional<Place> ReadPostcodeFirst(string_view line) {
    const std::size_t comma = std::min(line.find(','), line.size());
    const string_view state = WithoutBlanks(line.substr(std::min(comma + 1, line.size())));
    const string_view front = line.substr(0, comma);
    const std::size_t firstWord = std::min(front.find(' '), front.size());
    const std::size_t secondWord = std::min(front.find(' ', firstWord + 1), front.size());
    // Two words are tried before one, for postcodes with a blank: "2611 LG Delft" gives "2611 LG".
    // For "6300 Zug" two words leave no town, so the second round takes "6300".
    for (const std::size_t end : {secondWord, firstWord}) {
        const Place place{WithoutBlanks(front.substr(end)), state, front.substr(0, end)};
        const bool hasTown =
            !place.city.empty() && !std::isdigit(static_cast<unsigned char>(place.city.front()));
        if (hasTown && IsPostcodeFirst(place)) return place;
    }
    return std::nullopt;
}

// Canadian and British endings are told by their form alone. "AA 99999" could be other words, so
// its letters must also name a state.
bool CanEndWithoutComma(string_view behindTown) {
    const string_view state = behindTown.substr(0, behindTown.find(' '));
    return IsAny(british, behindTown) || IsAny(canadianEnds, behindTown) ||
           (IsAny(americanEnds, behindTown) && IsAmericanState(state)) ||
           (!IsCompanyInNorthAmerica() && IsAny(australianEnds, behindTown) &&
            IsAustralianState(state));
}

// The comma behind the town, or the blank where there is none.
std::size_t FindEndOfTown(string_view line) {
    if (const std::size_t comma = line.find(','); comma != line.npos) return comma;
    std::size_t blank = line.find(' ');
    // Each blank is tried in turn, so towns may have several words: in "New York NY 10001" the
    // first leaves "York NY 10001", which fits nothing, and the second leaves "NY 10001".
    while (blank != line.npos && !CanEndWithoutComma(line.substr(blank + 1))) {
        blank = line.find(' ', blank + 1);
    }
    return blank;
}

std::optional<Place> ReadTownFirst(string_view line) {
    const std::size_t end = FindEndOfTown(line);
    if (end == line.npos) return std::nullopt;
    const string_view behind = WithoutBlanks(line.substr(end + 1));
    // The ZIP code begins with the first word that has a digit.
    const std::size_t digit = std::min(behind.find_first_of("0123456789"), behind.size());
    // Goes back from the digit to the start of its word, as a postcode may begin with letters: in
    // "Ontario M5V 2T6" the digit is at 9 and the word starts at 8. Without any digit the postcode
    // is empty and all the rest is the state.
    const std::size_t start =
        digit == behind.size() ? digit : behind.substr(0, digit).find_last_of(' ') + 1;
    string_view state = WithoutBlanks(behind.substr(0, start));
    const bool hasComma = state.ends_with(',');
    if (hasComma) state.remove_suffix(1);
    const Place place{WithoutBlanks(line.substr(0, end)), state, behind.substr(start)};
    // The comma must stand just where JoinPlace would write it. Outside North America this turns
    // down "Tower B, Flat 1204", whose "Flat" would need one behind it.
    if (hasComma != HasCommaBehindState(place)) return std::nullopt;
    // Without a postcode nothing but a known state marks the line as a place: "Salem, OR" is one,
    // "Smith, Jones" isn't.
    const bool isPlace = place.zip.empty() ? IsAmericanState(place.state)
                                           : IsPostcode(place.zip) && !IsWholeAddress(place);
    if (!isPlace || place.city.empty() || place.state.find(',') != place.state.npos) {
        return std::nullopt;
    }
    return place;
}

}  // namespace

// Text of blanks alone becomes empty. The result is a view into the argument, which must outlive
// it.
string_view WithoutBlanks(string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

bool IsPostcode(string_view text) {
    // Five digits fit in any country, but four, as in "8001", count only outside North America.
    return IsAny(american, text) || IsAny(canadian, text) || IsAny(british, text) ||
           (!IsCompanyInNorthAmerica() && (IsAny(indian, text) || IsAny(european, text)));
}

bool NeedsState(string_view zip) {
    // Five digits are also a European form, so they call for a state only in North America. The
    // Canadian form is distinct enough to do so everywhere.
    return IsAny(canadian, zip) || (IsAny(american, zip) && IsCompanyInNorthAmerica());
}

bool LooksLikeStreet(const Place& place) {
    return !IsCompanyInNorthAmerica() && IsAny(european, place.zip) &&
           !IsAmericanState(place.state) && !IsAustralianState(place.state);
}

std::string JoinPlace(const Place& place, bool isPostcodeFirst) {
    std::string line;
    const auto append = [&](const char* separator, string_view part) {
        // An empty part brings no separator, and the first one written gets none, so no line
        // starts with a comma.
        if (!part.empty()) line.append(line.empty() ? "" : separator).append(part);
    };
    if (isPostcodeFirst) append("", place.zip);
    append(" ", place.city);
    append(", ", place.state);
    // With no state a comma parts town and postcode, "Leeds, LS1 4AP"; with one a blank is enough,
    // "Salem, OR 97301", unless the state could be part of a street address.
    const bool needsComma = place.state.empty() || HasCommaBehindState(place);
    if (!isPostcodeFirst) append(needsComma ? ", " : " ", place.zip);
    return line;
}

std::string JoinPlace(const Place& place) {
    // An import may have left blanks around them.
    const Place parts{WithoutBlanks(place.city), WithoutBlanks(place.state),
                      WithoutBlanks(place.zip)};
    // The order is chosen from the trimmed parts, because the patterns compare whole texts: "8001
    // " with its blank would fit none and end up behind the town.
    return JoinPlace(parts, IsPostcodeFirst(parts));
}

// The parts of the result are views into the caller's text, so that text must be kept as long as
// they are used.
std::optional<Place> ReadPlace(string_view line) {
    line = WithoutBlanks(line);
    const std::optional<Place> place = ReadPostcodeFirst(line);
    return place ? place : ReadTownFirst(line);
}

}  // namespace AddressText
