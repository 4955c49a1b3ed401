// What becomes of the place that the lines of an address tell when its parts change.
#include <algorithm>
#include <optional>
#include <span>
#include <string_view>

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

// Whatever reads less like a place than "Reno NV 89501" or "NV 89501" may be a street or a note,
// and none may be lost. So may "Mill House" above "NV 89501": only the ZIP code may have a line of
// its own, as below "Reno, NV".
std::optional<PrintedPlace> FindWhole(const PrintedLines& lines, Certainty least) {
    for (std::size_t last = lines.size(); last-- > 0;) {
        const std::string& line = lines[last];
        const Ending ending = ReadEnding(line);
        bool isZip = last > 0 && !ending.zip.empty() && ending.zip == Trimmed(line) &&
                     lines[last - 1].find(',') != std::string::npos;
        std::optional<PrintedPlace> place =
            ReadAnyPlace(isZip ? lines[last - 1] + ", " + line : line);
        bool isWhole = place && place->certainty >= least;
        if (!isWhole && ending.rest.empty()) {
            place = ReadAnyPlace(line);
            isWhole = place.has_value();
            isZip = false;
        }
        if (!isWhole || place->isDoubtful) continue;
        place->first = last - isZip;
        place->count += isZip;
        return place;
    }
    return std::nullopt;
}

// One that no part has named so far.
std::optional<PrintedPlace> FindUnknown(const AddressDetailType& address,
                                        const PrintedLines& lines) {
    std::optional<PrintedPlace> place = FindWhole(lines, Certainty::is);
    if (!place) place = FindWhole(lines, Certainty::hasNoComma);
    if (place) return place;
    // It may have another ZIP code.
    AddressDetailType onlyCity;
    Put(onlyCity.city, address.city);
    return FindPlaceOf(onlyCity, lines);
}

bool IsSameCity(const PrintedPlace& place, const AddressDetailType& address) {
    return place.city.empty() || !*address.city ||
           Util::EqualIgnoringCase(place.city, address.city);
}

bool IsInSameState(const PrintedPlace& place, const AddressDetailType& address) {
    return place.state.empty() || !*address.state || IsSameState(place.state, address.state);
}

bool HasAllParts(const PrintedPlace& place, const AddressDetailType& address) {
    return (!place.city.empty() || !*address.city) && (!place.state.empty() || !*address.state) &&
           (!place.zip.empty() || !*address.zip);
}

// What the parts have never said stays as the lines say it, unless these tell another city.
AddressDetailType Complete(AddressDetailType address, const AddressDetailType& before,
                           const PrintedPlace& printed) {
    if (!IsSameCity(printed, address)) return address;
    if (!*address.state && !*before.state) Put(address.state, printed.state);
    if (!*address.zip && !*before.zip) Put(address.zip, printed.zip);
    return address;
}

// The place shares the line of its street if no other is free.
bool SharesLine(const PrintedLines& lines, const PrintedPlace& place) {
    return !place.street.empty() && place.count == 1 && std::ranges::find(lines, "") == lines.end();
}

// The country stays with the city if it fits.
std::string ComposeAgain(const AddressDetailType& address, const AddressDetailType& before,
                         const PrintedLines& lines, const PrintedPlace& printed) {
    const std::string place = ComposePlace(Complete(address, before, printed));
    if (place.empty() || !IsSameCity(printed, address)) return place;
    const std::string withCountry = JoinPlace(place, printed.country, "");
    const std::string line =
        SharesLine(lines, printed) ? JoinPlace(printed.street, withCountry, "") : withCountry;
    return line.size() < sizeof(AddressLine) ? withCountry : place;
}

void Replace(PrintedLines& lines, const PrintedPlace& place, const std::string& text) {
    const auto at = lines.begin() + place.first;
    PrintedLines now{place.street, text};
    std::erase(now, "");
    const std::string joined = JoinPlace(place.street, text, "");
    if (SharesLine(lines, place) && joined.size() < sizeof(AddressLine)) now = {joined};
    lines.insert(lines.erase(at, at + place.count), now.begin(), now.end());
}

}  // namespace

void PrintNewPlace(AddressDetailType& address, const AddressDetailType& before) {
    PrintedLines lines = ReadLines(address);
    const PrintedLines linesBefore = ReadLines(before);
    const auto isOld = [&](const PrintedPlace& place) {
        const auto linesOfIt = std::span(lines).subspan(place.first, place.count);
        return std::ranges::all_of(linesOfIt, [&](const std::string& line) {
            return std::ranges::find(linesBefore, line) != linesBefore.end();
        });
    };
    const std::optional<PrintedPlace> told = FindExactly(address, lines);
    const bool hasMoved = ComposePlace(address) != ComposePlace(before);
    // New lines may have left it out.
    const bool isLost =
        !told && lines != PrintedLines(lines.size()) && FindExactly(before, linesBefore);
    const bool namesCity = *address.city || *before.city;
    if (!namesCity || (!hasMoved && !isLost)) return;

    std::optional<PrintedPlace> printed = FindPlaceOf(before, lines);
    const bool wasNamed = printed.has_value();
    const bool isDone = told && (HasAllParts(*told, address) || !isOld(*told));
    // They may tell the former one as well.
    const bool tellsFormer = wasNamed && *before.city && (!told || printed->first != told->first);
    if (isDone && !tellsFormer) return;
    if (!printed && *address.city) printed = FindUnknown(address, lines);
    // One that was entered along with the parts stays.
    if (printed && !isOld(*printed)) return;
    const bool isOther =
        printed && (!IsSameCity(*printed, address) || !IsInSameState(*printed, address));
    if (isOther && !wasNamed) {
        // "Saint Louis, MO 63101" says more than the new city "St. Louis", and stays until the ZIP
        // code follows.
        if (!*address.zip) return;
        // "Reno, day shift" is a note.
        if (printed->zip.empty()) printed.reset();
    }

    const auto isEmpty = [](const std::string& line) { return line.empty(); };
    const auto used = [&] {
        return std::find_if_not(lines.rbegin(), lines.rend(), isEmpty).base();
    };
    if (printed) {
        const bool isTwice = isDone && !told->zip.empty();
        Replace(lines, *printed, isTwice ? "" : ComposeAgain(address, before, lines, *printed));
    } else if (*address.city) {
        lines.insert(used(), ComposePlace(address));
    }
    lines.erase(used(), lines.end());
    if (lines.size() >= addressLines) std::erase(lines, "");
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
