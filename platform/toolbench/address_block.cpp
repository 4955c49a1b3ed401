#include "platform/toolbench/address_block.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string_view>

#include "platform/basekit/text.h"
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

// On one line, as nobody knows whether "Mill House" above "NV 89501" is a city or a street, and no
// street may be lost.
template <class Test>
std::optional<PrintedPlace> FindAny(const PrintedLines& lines, Test needsNoZip) {
    for (std::size_t line = lines.size(); line-- > 0;) {
        std::optional<PrintedPlace> place = ReadAnyPlace(lines[line]);
        if (!place || place->isDoubtful) continue;
        // "c/o Ann Lee, MD" is none.
        if (place->zip.empty() && !needsNoZip(lines[line])) continue;
        place->first = line;
        return place;
    }
    return std::nullopt;
}

// What the parts have never said stays as the lines say it, unless these tell another city.
AddressDetailType Complete(AddressDetailType address, const AddressDetailType& before,
                           const PrintedPlace& printed) {
    if (!printed.city.empty() && *address.city &&
        !Util::EqualIgnoringCase(printed.city, address.city)) {
        return address;
    }
    const bool isCounty = IsSameState(printed.city, address.state);
    if (!*address.city && !*before.city && !isCounty) Put(address.city, printed.city);
    if (!*address.state && !*before.state) Put(address.state, printed.state);
    if (!*address.zip && !*before.zip) Put(address.zip, printed.zip);
    return address;
}

void Replace(PrintedLines& lines, const PrintedPlace& place, const std::string& text) {
    const auto at = lines.begin() + place.first;
    PrintedLines now{place.street, text};
    std::erase(now, "");
    lines.insert(lines.erase(at, at + place.count), now.begin(), now.end());
}

}  // namespace

std::string JoinPlace(std::string_view city, std::string_view state, std::string_view zip) {
    // An import may have left blanks around them.
    std::string place(Trimmed(city));
    const auto append = [&](const char* separator, std::string_view part) {
        if (!part.empty()) place.append(place.empty() ? "" : separator).append(part);
    };
    append(", ", Trimmed(state));
    append(Trimmed(state).empty() ? ", " : " ", Trimmed(zip));
    return place;
}

std::string ComposePlaceLine(const char* city, const char* state, const char* zip) {
    const std::string place = JoinPlace(city, state, zip);
    if (place.size() < sizeof(AddressLine)) return place;
    // The ZIP code matters more than the end of the state's name.
    std::string last(Trimmed(zip));
    if (!last.empty()) last.insert(0, " ");
    return JoinPlace(city, state, "").substr(0, sizeof(AddressLine) - 1 - last.size()) + last;
}

void ComposeAddrBlockFromAddrFields(AddressBlock& block, const char* street1, const char* street2,
                                    const char* city, const char* state, const char* zip) {
    PrintedLines lines{street1, street2, ComposePlaceLine(city, state, zip)};
    std::erase(lines, "");
    lines.resize(addressLines - 1);
    for (int line = 1; line < addressLines; ++line) Put(block[line], lines[line - 1]);
}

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
    // Lines that were there before the parts may tell it on several lines.
    if (told && (!printed || (!*before.city && !told->city.empty()))) return;
    if (!printed) printed = FindPlaceOf(OnlyCityOf(address), lines);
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
