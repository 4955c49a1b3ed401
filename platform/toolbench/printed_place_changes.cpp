// What becomes of the place that the lines of an address tell when its parts change.
#include <algorithm>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

#include "platform/basekit/text.h"
#include "platform/toolbench/address_block.h"
#include "platform/toolbench/address_line.h"
#include "platform/toolbench/printed_place.h"

using namespace AddressText;

namespace {

std::string ComposePlace(const AddressDetailType& address) {
    return ComposePlaceLine(address.city, address.state, address.zip);
}

// Without the first, which names the addressee.
PrintedLines ReadLines(const AddressDetailType& address) {
    return {std::begin(address.block) + 1, std::end(address.block)};
}

// Finds also a place that has another ZIP code.
AddressDetailType OnlyCityOf(const AddressDetailType& address) {
    AddressDetailType city;
    Put(city.city, address.city);
    return city;
}

// Nobody knows whether "Mill House" above "NV 89501" is a city or a street, and no street may be
// lost. So only the ZIP code may have a line of its own, as below "Reno, NV".
std::optional<PrintedPlace> FindWhole(const PrintedLines& lines) {
    for (std::size_t last = lines.size(); last-- > 0;) {
        if (lines[last].empty()) continue;
        const bool isZip = last > 0 && ReadEnding(lines[last]).zip == Trimmed(lines[last]) &&
                           lines[last - 1].find(',') != std::string::npos;
        std::optional<PrintedPlace> place =
            ReadWholePlace(isZip ? lines[last - 1] + ", " + lines[last] : lines[last]);
        if (!place || place->isDoubtful) continue;
        place->first = last - isZip;
        place->count += isZip;
        return place;
    }
    return std::nullopt;
}

// "Employee ID 83415" isn't in Idaho.
bool IsNumberOfSomebody(const PrintedPlace& place) {
    constexpr std::string_view holders[] = {
        "Emp",     "Staff",  "Worker",   "Contractor", "Payroll", "Badge", "Clock",   "Tax",
        "Company", "Vendor", "Customer", "Member",     "Student", "Acc",   "Federal", "Site"};
    const std::string_view word = std::string_view(place.city).substr(place.city.rfind(' ') + 1);
    return place.state == "ID" && std::ranges::any_of(holders, [&](std::string_view holder) {
               return Util::EqualIgnoringCase(word.substr(0, holder.size()), holder);
           });
}

// "12 High St, Flat 2" and "Flat 2, 12 High St", but not "Flat 2 Mill House".
bool HasHouseNumber(std::string_view line) {
    while (!line.empty()) {
        line = Trimmed(line);
        if (HasDigit(line.substr(0, 1))) return true;
        line.remove_prefix(std::min(line.find(','), line.size()));
    }
    return false;
}

template <class Test>
std::optional<PrintedPlace> FindAny(const PrintedLines& lines, Test needsNoZip) {
    for (std::size_t line = lines.size(); line-- > 0;) {
        std::optional<PrintedPlace> place = ReadAnyPlace(lines[line]);
        if (!place || place->isDoubtful) continue;
        if (IsNumberOfSomebody(*place)) continue;
        // "c/o Ann Lee, MD" is none.
        if (place->zip.empty() && !needsNoZip(lines[line])) continue;
        place->first = line;
        // Without a street above, "Ilkley" may be the county of "York" or the town of "Rose
        // Cottage".
        const bool isBelowStreet = line > 0 && HasHouseNumber(lines[line - 1]);
        if (IsBritishPostcode(place->zip) && !place->state.empty() && !isBelowStreet) {
            place->street = JoinPlace(place->street, place->city, "");
            place->city = std::exchange(place->state, "");
        }
        return place;
    }
    return std::nullopt;
}

// What the parts have never said stays as the lines say it, unless these tell another city.
AddressDetailType Complete(AddressDetailType address, const AddressDetailType& before,
                           const PrintedPlace& printed) {
    // "New York City" is no other.
    const bool isOther =
        !Util::EqualIgnoringCase(printed.city, address.city) &&
        !Util::EqualIgnoringCase(printed.city, address.city + std::string(" City"));
    if (!printed.city.empty() && *address.city && isOther) return address;
    const bool isCounty = IsSameState(printed.city, address.state);
    if (!*address.city && !*before.city && !isCounty) Put(address.city, printed.city);
    if (!*address.state && !*before.state) Put(address.state, printed.state);
    if (!*address.zip && !*before.zip) Put(address.zip, printed.zip);
    return address;
}

// "St Albans" and "Saint Albans" for "St. Albans", and "Newcastle upon Tyne" for "Newcastle".
bool IsLikeCity(std::string_view line, std::string_view city) {
    constexpr char ends[] = " .";
    const auto first = [&](std::string_view text) {
        return text.substr(0, text.find_first_of(ends));
    };
    const auto last = [&](std::string_view text) {
        return text.substr(text.find_last_of(ends) + 1);
    };
    line = Trimmed(line);
    city = Trimmed(city);
    return Util::EqualIgnoringCase(first(line), first(city)) ||
           Util::EqualIgnoringCase(last(line), last(city));
}

void Replace(PrintedLines& lines, const PrintedPlace& place, const std::string& text) {
    const auto at = lines.begin() + place.first;
    PrintedLines now{place.street, text};
    std::erase(now, "");
    // The place stays on the line of its street if no other is free.
    const std::string joined = JoinPlace(place.street, text, "");
    if (std::ranges::find(lines, "") == lines.end() && place.count < now.size() &&
        joined.size() < sizeof(AddressLine)) {
        now = {joined};
    }
    lines.insert(lines.erase(at, at + place.count), now.begin(), now.end());
}

}  // namespace

void PrintNewPlace(AddressDetailType& address, const AddressDetailType& before) {
    PrintedLines lines = ReadLines(address);
    const PrintedLines linesBefore = ReadLines(before);
    const auto isEmpty = [](const std::string& line) { return line.empty(); };
    const auto used = [&] {
        return std::find_if_not(lines.rbegin(), lines.rend(), isEmpty).base();
    };
    const std::optional<PrintedPlace> told = FindExactly(address, lines);
    const bool hasMoved = ComposePlace(address) != ComposePlace(before);
    // New lines may have left it out.
    const bool isLost = !told && used() != lines.begin() && FindExactly(before, linesBefore);
    if (!hasMoved && !isLost) return;

    const auto isNew = [&](const std::string& line) {
        return std::ranges::find(linesBefore, line) == linesBefore.end();
    };
    std::optional<PrintedPlace> printed = FindPlaceOf(before, lines);
    // Lines that were there before the parts may tell it on several lines, and the city above the
    // rest in other words.
    const bool lacksCity = told && told->city.empty() && told->first > 0 &&
                           !IsLikeCity(lines[told->first - 1], address.city);
    if (told && !lacksCity && (!printed || !*before.city)) return;
    if (!printed) printed = FindPlaceOf(OnlyCityOf(address), lines);
    if (!printed) printed = FindWhole(lines);
    if (!printed) {
        printed = FindAny(lines, [&](const std::string& line) { return !hasMoved && isNew(line); });
    }
    if (printed) {
        // One that was entered along with the parts stays.
        const auto linesOfIt = std::span(lines).subspan(printed->first, printed->count);
        if (std::ranges::any_of(linesOfIt, isNew)) return;
        Replace(lines, *printed, ComposePlace(Complete(address, before, *printed)));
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
    PrintedLines lines{line1, line2, line3};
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
