#include "platform/toolbench/address_parser.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

#include "platform/toolbench/address_line.h"

using namespace AddressText;
using std::string_view;

AddressBlockParser::AddressBlockParser(const AddressLine* lines) {
    for (int i = 0; i < addressLines; ++i) {
        Put(m_lines[i], {lines[i], strnlen(lines[i], sizeof(AddressLine))});
    }
}

AddressBlockParser::AddressBlockParser(const char* const* lines) {
    for (int i = 0; i < addressLines; ++i) Put(m_lines[i], lines[i] ? lines[i] : "");
}

ResultCode AddressBlockParser::Parse(AddressDetailType* details,
                                     unsigned char asksIfUnclear) const {
    details->Clear();
    std::memcpy(details->block, m_lines, sizeof m_lines);
    std::vector<string_view> lines;
    for (const char* line : m_lines) {
        if (!Trimmed(line).empty()) lines.push_back(line);
    }
    Place place;
    auto below = lines.rbegin();
    // What doesn't fit its part would be cut, so such a line stays whole.
    const auto isPlace = [&](string_view line) {
        return ReadPlace(line, place) && place.city.size() < sizeof details->city &&
               place.state.size() < sizeof details->state;
    };
    while (below != lines.rend() && !isPlace(*below)) ++below;
    const bool found = below != lines.rend();
    std::size_t streets = found ? lines.rend() - below - 1 : lines.size();
    const bool isBritish = found && IsBritishPostcode(place.zip);
    // Its postcode often has a line of its own, below the town.
    std::string whole;
    if (isBritish && place.city.empty() && streets > 0) {
        const Place alone = place;
        whole = std::string(lines[streets - 1]) + ", " + std::string(place.zip);
        if (isPlace(whole)) {
            lines.erase(lines.begin() + --streets);
        } else {
            place = alone;
        }
    }
    if (found && !place.street.empty()) lines.insert(lines.begin() + streets++, place.street);
    for (std::size_t i = 0; i < streets; ++i) {
        Put(details->editedStreets[i], lines[i]);
        if (i < std::size(details->streets)) Put(details->streets[i], lines[i]);
    }
    if (found) {
        Put(details->city, place.city);
        Put(details->state, place.state);
        Put(details->zip, place.zip);
        details->stateType = GetStateTypeFromString(details->state);
        if (streets + 1 < lines.size()) Put(details->country, lines[streets + 1]);
        if (streets + 2 < lines.size()) Put(details->note, lines[streets + 2]);
        // What no part takes would be lost when the block is put together again.
        for (std::size_t i = streets + 3; i < lines.size(); ++i) {
            Put(details->editedStreets[i - 3], lines[i]);
        }
    }
    details->result = lines.empty()                       ? Result::ok
                      : !found                            ? AddressResult::noPlace
                      : place.city.empty()                ? AddressResult::noCity
                      : place.state.empty() && !isBritish ? AddressResult::noState
                      : place.zip.empty()                 ? AddressResult::noZip
                                                          : Result::ok;
    details->showsDialog = asksIfUnclear && details->result != Result::ok;
    return details->result;
}

ResultCode AddressBlockParser::ComposeAddressBlock(AddressDetailType* edited,
                                                   const AddressDetailType* before) {
    std::string place = edited->city;
    const auto add = [&](const char* separator, const char* part) {
        if (*part) place += (place.empty() ? "" : separator) + std::string(part);
    };
    add(", ", edited->state);
    add(*edited->state ? " " : ", ", edited->zip);
    std::vector<std::string> lines(std::begin(edited->editedStreets),
                                   std::end(edited->editedStreets));
    lines.insert(lines.end(), {place, edited->country, edited->note});
    std::erase(lines, "");
    // A street that stood on the line of the place goes back there if it has no room.
    const auto at = std::ranges::find(lines, place);
    const auto stoodThere = [&](const char* line) {
        return std::ranges::any_of(before->editedStreets, [&](const char* street) {
            return *street && string_view(line).starts_with(std::string(street) + ",");
        });
    };
    if (lines.size() > addressLines && before && at != lines.begin() && at != lines.end() &&
        std::ranges::any_of(before->block, stoodThere)) {
        place = at[-1] + ", " + place;
        *at = place;
        lines.erase(at - 1);
    }
    const bool fits = lines.size() <= addressLines && place.size() < sizeof(AddressLine);
    const auto hasText = [](const char* line) { return *line != 0; };
    if (!fits && before && std::ranges::any_of(before->block, hasText)) {
        std::memmove(edited->block, before->block, sizeof edited->block);
        return AddressResult::tooLong;
    }
    lines.resize(addressLines);
    for (int i = 0; i < addressLines; ++i) Put(edited->block[i], lines[i]);
    return fits ? Result::ok : AddressResult::tooLong;
}
