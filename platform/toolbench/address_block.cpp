#include "platform/toolbench/address_block.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/basekit/text.h"
#include "platform/toolbench/address_line.h"

using namespace AddressText;
using std::string_view;

namespace {

using Lines = std::vector<std::string>;

std::string ComposePlace(const AddressDetailType& address) {
    return ComposePlaceLine(address.city, address.state, address.zip);
}

// Where lines tell a place, and how.
struct PrintedPlace {
    std::string city, state, zip;
    std::string street = {};  // before it on the same line
    bool namesCity = false;   // that of the address
    // How many parts are those of the address, and how many are others.
    int agreeing = 0, differing = 0;
    // The lines that tell it.
    std::size_t first = 0, count = 1;
};

// The last place in the text where the city stands, with nothing else behind it than a county or
// country: "Reno, Nevada", "Montreal (Quebec)" and "Reno, NV 89501, USA".
struct CityInText {
    string_view before, behind;
};
std::optional<CityInText> FindCity(string_view text, const AddressDetailType& address) {
    const string_view city = address.city, zip = address.zip;
    const auto isApart = [](char next) { return next == ' ' || next == ','; };
    for (std::size_t start = text.size(); start-- > 0;) {
        if (!Util::EqualIgnoringCase(text.substr(start, city.size()), city)) continue;
        const string_view before = text.substr(0, start), behind = text.substr(start + city.size());
        const bool isWord = (before.empty() || isApart(before.back())) &&
                            (behind.empty() || isApart(behind.front()));
        const bool isMore = behind.starts_with(',') || behind.starts_with(" (");
        const bool hasZip = !zip.empty() && behind.find(zip) != behind.npos;
        if (isWord && (behind.empty() || (isMore && (hasZip || !HasDigit(behind))))) {
            return CityInText{before, Trimmed(behind)};
        }
    }
    return std::nullopt;
}

// For an address of which no city is known.
std::optional<PrintedPlace> ReadAnyPlace(string_view line) {
    Place place;
    if (!ReadPlace(line, place)) return std::nullopt;
    PrintedPlace printed{std::string(place.city), std::string(place.state), std::string(place.zip)};
    // "1 High St, Leeds LS1 4AP" has no county.
    if (IsBritishPostcode(place.zip) && HasDigit(place.city) && !place.state.empty()) {
        printed.street = std::exchange(printed.city, std::exchange(printed.state, ""));
    } else if (const std::size_t comma = place.city.rfind(','); comma != place.city.npos) {
        // "12 Elm St, Ste 12345" is none.
        if (place.state.empty() || place.zip.empty()) return std::nullopt;
        printed.street = Trimmed(place.city.substr(0, comma));
        printed.city = Trimmed(place.city.substr(comma));
    }
    return HasDigit(printed.city) ? std::nullopt : std::optional(printed);
}

// That of a known address. The line may leave out parts.
std::optional<PrintedPlace> FindPlace(string_view line, const AddressDetailType& address) {
    if (line == ComposePlace(address)) {
        const int parts = (*address.city != 0) + (*address.state != 0) + (*address.zip != 0);
        return PrintedPlace{address.city, address.state, address.zip, "", true, parts};
    }
    if (!*address.city) return std::nullopt;
    const auto judge = [&](PrintedPlace& place) {
        place.agreeing = place.namesCity;
        const auto count = [&](const std::string& part, const char* own, bool isSame) {
            if (!part.empty() && *own) ++(isSame ? place.agreeing : place.differing);
        };
        count(place.state, address.state, IsSameState(place.state, address.state));
        count(place.zip, address.zip, IsSameZip(place.zip, address.zip));
        return place.differing == 0 || (place.differing == 1 && place.agreeing > 1);
    };
    const Ending ending = ReadEnding(line, address.state);
    // A city may have the name of a state.
    const string_view all = Trimmed(line);
    const Ending withoutState{all.substr(0, all.size() - ending.zip.size()), "", ending.zip};
    for (const auto& [rest, state, zip] : {ending, withoutState}) {
        const std::optional<CityInText> city = FindCity(Trimmed(rest), address);
        if (!city) continue;
        PrintedPlace place{address.city, std::string(state), std::string(zip)};
        place.namesCity = true;
        if (HasDigit(city->behind)) {
            place.zip = address.zip;
        } else if (state.empty() && !*address.state) {
            place.state = city->behind;
        }
        const string_view street = Trimmed(city->before);
        // "89501 Reno" and "Quebec, Quebec".
        if (const Ending front = ReadEnding(street); zip.empty() && front.zip == street) {
            place.zip = street;
        } else if (!Util::EqualIgnoringCase(street, address.city)) {
            place.street = street;
        }
        // "1 Elm St, Reno" and "1 Elm St Reno NV 89501", but neither "12 N Reno" nor "c/o Jane
        // Reno".
        const bool isStreet =
            city->before.substr(0, city->before.find_last_not_of(' ') + 1).ends_with(',') ||
            (!zip.empty() && HasDigit(street));
        if ((place.street.empty() || isStreet) && judge(place)) return place;
    }
    // It may name the city in other words, or leave it out.
    std::optional<PrintedPlace> other = ReadAnyPlace(line);
    if (!other || !judge(*other) || other->agreeing < 2) return std::nullopt;
    other->differing += !other->city.empty();
    return other;
}

// The lowest place that is found in the lines. Its city may stand on a line above the rest, and a
// county between them.
template <class Find>
std::optional<PrintedPlace> FindLowest(const Lines& lines, Find find) {
    bool isAboveStreet = false;
    for (std::size_t last = lines.size(); last-- > 0;) {
        if (lines[last].empty()) continue;
        std::optional<PrintedPlace> place = find(lines[last]);
        const Ending ending = ReadEnding(lines[last]);
        const bool isRest =
            (!place || !place->namesCity) && (ending.rest.empty() || IsBritishPostcode(ending.zip));
        std::string text = lines[last];
        constexpr std::size_t most = 2;
        for (std::size_t above = 1; isRest && above <= std::min(most, last); ++above) {
            const std::string& line = lines[last - above];
            text = line + ", " + text;
            const std::optional<PrintedPlace> whole = find(text);
            // "12 N Reno" above "NV 89501" is a street.
            const bool isStreet = whole && !whole->street.empty() && line.find(',') == line.npos;
            if (!whole || !whole->namesCity || isStreet) continue;
            place = whole;
            place->count = above + 1;
            break;
        }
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

std::optional<PrintedPlace> FindPlaceOf(const AddressDetailType& address, const Lines& lines) {
    return FindLowest(lines, [&](const std::string& line) { return FindPlace(line, address); });
}

bool TellExactly(const AddressDetailType& address, const Lines& lines) {
    const std::optional<PrintedPlace> place = FindPlaceOf(address, lines);
    return place && place->namesCity && place->differing == 0;
}

// Without the first, which names the addressee.
Lines ReadLines(const AddressDetailType& address) {
    return {std::begin(address.block) + 1, std::end(address.block)};
}

void Replace(Lines& lines, const PrintedPlace& place, const std::string& text) {
    const auto at = lines.begin() + place.first;
    Lines now{place.street, text};
    std::erase(now, "");
    lines.insert(lines.erase(at, at + place.count), now.begin(), now.end());
}

}  // namespace

std::string ComposePlaceLine(const char* city, const char* state, const char* zip) {
    std::string place = city;
    const auto append = [&](const char* separator, const std::string& part) {
        if (!part.empty()) place += (place.empty() ? "" : separator) + part;
    };
    append(", ", state);
    // Where they don't all fit, the ZIP code matters more than the end of the state's name.
    constexpr std::size_t width = sizeof(AddressLine) - 1;
    place.resize(std::min(place.size(), width - (*zip ? std::strlen(zip) + 1 : 0)));
    append(" ", zip);
    return place;
}

void PrintNewPlace(AddressDetailType& address, const AddressDetailType& before) {
    Lines lines = ReadLines(address);
    const Lines linesBefore = ReadLines(before);
    const auto isEmpty = [](const std::string& line) { return line.empty(); };
    const auto used = [&] {
        return std::find_if_not(lines.rbegin(), lines.rend(), isEmpty).base();
    };
    const bool isTold = TellExactly(address, lines);
    if (ComposePlace(address) == ComposePlace(before)) {
        // New lines may have left it out.
        if (isTold || used() == lines.begin() || !TellExactly(before, linesBefore)) return;
    }

    std::optional<PrintedPlace> printed = FindPlaceOf(before, lines);
    if (!printed && isTold) return;
    if (!printed) {
        printed = FindLowest(lines, [&](const std::string& line) -> std::optional<PrintedPlace> {
            std::optional<PrintedPlace> place = ReadAnyPlace(line);
            if (place && place->zip.empty() && *before.city) return {};
            // The town stands above its postcode.
            if (place) place->namesCity = IsBritishPostcode(place->zip);
            return place;
        });
    }
    if (printed) {
        // One that was entered along with the parts stays.
        const auto told = std::span(lines).subspan(printed->first, printed->count);
        const auto isNew = [&](const std::string& line) {
            return std::ranges::find(linesBefore, line) == linesBefore.end();
        };
        if (std::ranges::any_of(told, isNew)) return;
        // What the parts have never said stays as the line says it.
        AddressDetailType now = address;
        if (printed->city.empty() || !*now.city ||
            Util::EqualIgnoringCase(printed->city, now.city)) {
            if (!*now.city && !*before.city) Put(now.city, printed->city);
            if (!*now.state && !*before.state) Put(now.state, printed->state);
            if (!*now.zip && !*before.zip) Put(now.zip, printed->zip);
        }
        Replace(lines, *printed, ComposePlace(now));
    } else if (*address.city) {
        lines.insert(used(), ComposePlace(address));
    }
    lines.erase(used(), lines.end());
    if (lines.size() >= addressLines) return;
    lines.resize(addressLines - 1);
    for (int line = 1; line < addressLines; ++line) Put(address.block[line], lines[line - 1]);
}

void GetFormalStreetAddr(const char* line1, const char* line2, const char* line3, const char* city,
                         const char* state, const char* zip, AddressLine& street1,
                         AddressLine& street2) {
    AddressDetailType address;
    Put(address.city, city);
    Put(address.state, state);
    Put(address.zip, zip);
    Lines lines{line1, line2, line3};
    const std::optional<PrintedPlace> place = FindPlaceOf(address, lines);
    // What no part says would be lost with it.
    const bool isCovered =
        place &&
        (place->agreeing > 1 || ((place->state.empty() || *state) && (place->zip.empty() || *zip)));
    if (isCovered) Replace(lines, *place, "");
    std::erase(lines, "");
    lines.resize(2);
    Put(street1, lines[0]);
    Put(street2, lines[1]);
}
