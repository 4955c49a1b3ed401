#include "platform/toolbench/printed_place.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/basekit/text.h"
#include "platform/toolbench/address_block.h"
#include "platform/toolbench/address_line.h"

using namespace AddressText;
using std::string_view;

namespace {

// The last place in the text where the city stands, with nothing else behind it than a county or
// country: "Reno, Nevada", "Montreal (Quebec)", "Reno, NV 89501, USA", and "Boston Mass." if that
// is all beside the ZIP code of the address.
struct CityInText {
    string_view before, behind;
};
std::optional<CityInText> FindCity(string_view text, const AddressDetailType& address,
                                   bool isBesideZip) {
    const string_view city = Trimmed(address.city), zip = Trimmed(address.zip);
    const auto isApart = [](char next) { return next == ' ' || next == ','; };
    const auto find = [&](bool isWholePart) -> std::optional<CityInText> {
        for (std::size_t start = text.size(); start-- > 0;) {
            if (!Util::EqualIgnoringCase(text.substr(start, city.size()), city)) continue;
            const string_view before = text.substr(0, start);
            const string_view behind = text.substr(start + city.size());
            const bool isWord = (before.empty() || isApart(before.back())) &&
                                (behind.empty() || isApart(behind.front()));
            const bool isPart = (before.empty() || before.ends_with(", ")) &&
                                (behind.empty() || behind.starts_with(','));
            const bool isMore = behind.starts_with(',') || behind.starts_with(" (") ||
                                (isBesideZip && before.empty() && text.ends_with('.'));
            const bool hasZip = !zip.empty() && behind.find(zip) != behind.npos;
            // "Boston, MA 2101" has lost a digit.
            const string_view last = Trimmed(behind);
            const string_view state = Trimmed(last.substr(0, last.find_last_of(' ') + 1));
            const bool hasState = !state.empty() && IsSameState(state, address.state);
            if (isWord && (isPart || !isWholePart) &&
                (behind.empty() || hasZip || hasState || (isMore && !HasDigit(behind)))) {
                return CityInText{before, last};
            }
        }
        return std::nullopt;
    };
    // "Durham, County Durham"
    const std::optional<CityInText> part = find(true);
    return part ? part : find(false);
}

// Counts its parts, and tells whether it may be the place of the address with a wrong part.
bool IsPlaceOf(const AddressDetailType& address, PrintedPlace& place) {
    place.agreeing = place.namesCity;
    const auto count = [&](const std::string& part, const char* own, bool isSame) {
        if (!part.empty() && *own) ++(isSame ? place.agreeing : place.differing);
    };
    count(place.state, address.state, IsSameState(place.state, address.state));
    count(place.zip, address.zip, IsSameZip(place.zip, address.zip));
    return place.differing == 0 || (place.differing == 1 && place.agreeing > 1);
}

// Without the rest of "89501-1234", of which an address may know only the first part.
string_view ReadBehindZip(string_view text) {
    if (text.starts_with('-')) {
        text.remove_prefix(std::min(text.find_first_not_of("-0123456789"), text.size()));
    }
    return Trimmed(text);
}

// "NV 89501, USA", and "MA 2101", which has lost a digit. The line may go on with what reads like a
// state or ZIP code.
void ReadBehindCity(string_view behind, string_view restOfLine, const AddressDetailType& address,
                    PrintedPlace& place) {
    const string_view own = Trimmed(address.zip);
    const std::size_t found = own.empty() ? behind.npos : behind.find(own);
    const bool hasZip = found != behind.npos;
    const std::size_t number = hasZip ? found : behind.find_first_of("0123456789");
    place.zip = hasZip ? own : behind.substr(number);
    string_view country = hasZip ? ReadBehindZip(restOfLine.substr(number + own.size())) : "";
    // "Toronto M5V 2T6, ON, Canada" has its province there.
    const string_view first = country.substr(0, country.find(','));
    if (IsSameState(first, address.state)) country = Trimmed(country.substr(first.size()));
    place.country = country;
    const string_view state = Trimmed(behind.substr(0, number));
    if (!*address.state || IsSameState(state, address.state)) place.state = state;
}

std::optional<PrintedPlace> FindPlace(string_view line, const AddressDetailType& address) {
    if (line == ComposePlaceLine(address.city, address.state, address.zip)) {
        const int parts = (*address.city != 0) + (*address.state != 0) + (*address.zip != 0);
        return PrintedPlace{.city = address.city,
                            .state = address.state,
                            .zip = address.zip,
                            .namesCity = true,
                            .agreeing = parts};
    }
    if (Trimmed(address.city).empty()) return std::nullopt;
    const Ending ending = ReadEnding(line, address.state);
    // A city may have the name of a state.
    const string_view all = Trimmed(line);
    const Ending withoutState{all.substr(0, all.size() - ending.zip.size()), "", ending.zip};
    for (const auto& [rest, state, zip] : {ending, withoutState}) {
        const bool hasZip = !zip.empty() && IsSameZip(zip, address.zip);
        const std::optional<CityInText> city = FindCity(Trimmed(rest), address, hasZip);
        if (!city) continue;
        PrintedPlace place{address.city, std::string(state), std::string(zip)};
        place.namesCity = true;
        if (HasDigit(city->behind)) {
            ReadBehindCity(city->behind, {city->behind.data(), line.data() + line.size()}, address,
                           place);
        } else if (state.empty() && (!*address.state || city->behind == ending.state)) {
            place.state = city->behind;
        }
        const string_view street = Trimmed(city->before);
        // "89501 Reno" and "Quebec, Quebec".
        if (zip.empty() && !street.empty() && ReadEnding(street).zip == street) {
            place.zip = street;
        } else if (!Util::EqualIgnoringCase(street, address.city)) {
            place.street = street;
        }
        // "1 Elm St, Reno" and "1 Elm St Reno NV 89501", but neither "12 N Reno" nor "c/o Jane
        // Reno".
        const bool isStreet =
            city->before.substr(0, city->before.find_last_not_of(' ') + 1).ends_with(',') ||
            (!zip.empty() && HasDigit(street));
        if ((place.street.empty() || isStreet) && IsPlaceOf(address, place)) return place;
    }
    // It may name the city in other words, or leave it out.
    std::optional<PrintedPlace> other = ReadAnyPlace(line);
    if (!other || other->isDoubtful) return std::nullopt;
    other->namesCity = false;
    const bool isOnlyZip = other->zip == Trimmed(line);
    return IsPlaceOf(address, *other) && (other->agreeing > 1 || isOnlyZip) ? other : std::nullopt;
}

// Britons may leave out the county and Canadians the province.
bool NeedsNoState(string_view zip) { return !zip.empty() && !HasDigit(zip.substr(0, 1)); }

// What stands before the ZIP code. The street may be on the same line.
PrintedPlace SplitAtCommas(const Ending& ending) {
    string_view city = ending.rest, state = ending.state, street, last;
    const auto takeBehindComma = [&](string_view& part) {
        const std::size_t comma = city.rfind(',');
        if (comma == city.npos) return;
        part = Trimmed(city.substr(comma));
        city = Trimmed(city.substr(0, comma));
    };
    // Canadians may write the province in their own way, as "Ont."; "1 High St, Leeds LS1 4AP" has
    // none.
    const bool isOptional = NeedsNoState(ending.zip);
    const string_view before = city.substr(0, city.rfind(','));
    if (isOptional && state.empty() && !HasDigit(before.substr(before.rfind(',') + 1))) {
        takeBehindComma(state);
    }
    // "Boston, Mass. 02101" has no street.
    if (isOptional || !state.empty()) takeBehindComma(last);
    // "Toronto, Ontario, Canada M5V 2T6" has the country there, too.
    if (isOptional && !state.empty() && !IsProvince(state) && IsProvince(last)) {
        state = {last.data(), state.data() + state.size()};
        last = {};
        takeBehindComma(last);
    }
    if (!last.empty()) street = std::exchange(city, last);
    return {std::string(city), std::string(state), std::string(ending.zip), std::string(street)};
}

// "New York 10118" below the name of a building, and below neither "New York City" nor "Albany".
bool NamesCityByState(const Ending& ending, string_view above, string_view knownState) {
    string_view town = Trimmed(above.substr(above.rfind(',') + 1));
    if (town.ends_with(" City")) town.remove_suffix(std::strlen(" City"));
    return IsCity(ending.state, ending.zip) && !IsSameState(ending.state, knownState) &&
           !IsSameState(town, ending.state);
}

// The city may stand on a line above the rest, and a county between them.
std::optional<PrintedPlace> FindWithCityAbove(const PrintedLines& lines, std::size_t last,
                                              string_view knownState, const PlaceFinder& find) {
    std::optional<PrintedPlace> place = find(lines[last]);
    const Ending ending = ReadEnding(lines[last], knownState);
    const string_view above = last > 0 ? Trimmed(lines[last - 1]) : string_view();
    const bool isRest = (ending.rest.empty() && !NamesCityByState(ending, above, knownState)) ||
                        IsBritishPostcode(ending.zip);
    std::string text = lines[last];
    constexpr std::size_t most = 2;
    for (std::size_t up = 1; isRest && up <= std::min(most, last); ++up) {
        const bool namesCity = place && place->namesCity;
        // "New York" in New York may be the state.
        if (namesCity && !(place->state.empty() && IsSameState(place->city, knownState))) break;
        const std::string& line = lines[last - up];
        text = line + ", " + text;
        const std::optional<PrintedPlace> whole = find(text);
        if (!whole || !whole->namesCity) continue;
        // "12 N Reno" above "NV 89501" is a street.
        const bool isStreet = !whole->street.empty() && (namesCity || line.find(',') == line.npos ||
                                                         whole->street.size() > line.size());
        if (isStreet) continue;
        place = whole;
        place->count = up + 1;
    }
    return place;
}

}  // namespace

std::optional<PrintedPlace> ReadAnyPlace(string_view line) {
    const Ending ending = ReadEnding(line);
    PrintedPlace place = SplitAtCommas(ending);
    const bool isOptional = NeedsNoState(place.zip);
    const bool hasZip = !place.zip.empty(), hasState = !place.state.empty();
    const bool isNumbered = HasDigit(place.city);
    // "PO Box 12345" and "12 Elm Ct" are none.
    const bool isPlace = (isOptional && (!ending.rest.empty() || IsBritishPostcode(ending.zip))) ||
                         (line.find(',') != line.npos) + hasZip + hasState >= 2;
    // Nor is "12 Elm St, Ste 12345", "c/o Smith, Jones & Lee, PA", or "Flat B, 1 High St" above a
    // postcode a town with its county.
    const bool isStreet = (isNumbered && !(hasZip && hasState)) || HasDigit(place.state) ||
                          (!hasZip && !place.street.empty() && !HasDigit(place.street));
    if (!isPlace || isStreet) return std::nullopt;
    place.isDoubtful = isNumbered || place.city.find(',') != place.city.npos;
    place.namesCity = !place.city.empty() && !isNumbered && hasZip && (hasState || isOptional);
    if (!place.namesCity) return place;
    const bool hasComma = line.find(',') != line.npos;
    // "Badge ID 83415" isn't in Idaho, and "Attn: Ann Lee, MS 12345" not in Mississippi.
    const bool hasOwnState = isOptional
                                 ? IsProvince(place.state)
                                 : place.state.size() > 2 || IsCodeOfState(place.state, place.zip);
    const bool isNumber = !hasComma && Util::EqualIgnoringCase(place.state, "ID");
    if (!hasOwnState || isNumber) {
        place.certainty = Certainty::namesCity;
    } else {
        place.certainty = hasComma ? Certainty::is : Certainty::hasNoComma;
    }
    return place;
}

std::optional<PrintedPlace> FindLowest(const PrintedLines& lines, string_view knownState,
                                       const PlaceFinder& find) {
    bool isAboveStreet = false;
    for (std::size_t last = lines.size(); last-- > 0;) {
        if (lines[last].empty()) continue;
        std::optional<PrintedPlace> place = FindWithCityAbove(lines, last, knownState, find);
        // "Lincoln" and "Smith & Jones, PA" may stand above a street.
        if (!place || (isAboveStreet && place->zip.empty() && place->agreeing < 2)) {
            isAboveStreet |= HasDigit(lines[last]);
            continue;
        }
        place->first = last + 1 - place->count;
        return place;
    }
    return std::nullopt;
}

std::optional<PrintedPlace> FindPlaceOf(const AddressDetailType& address,
                                        const PrintedLines& lines) {
    const int parts = (*address.city != 0) + (*address.state != 0) + (*address.zip != 0);
    // "Reno, day shift" may stand below "Reno, NV 89501".
    std::optional<PrintedPlace> place;
    for (int agreeing = parts; !place && agreeing >= 0; --agreeing) {
        place = FindLowest(lines, address.state, [&](const std::string& line) {
            const std::optional<PrintedPlace> each = FindPlace(line, address);
            return each && each->agreeing >= agreeing ? each : std::nullopt;
        });
    }
    return place;
}

std::optional<PrintedPlace> FindExactly(const AddressDetailType& address,
                                        const PrintedLines& lines) {
    const std::optional<PrintedPlace> place = FindPlaceOf(address, lines);
    return place && place->differing == 0 ? place : std::nullopt;
}
