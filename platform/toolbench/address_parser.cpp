#include "platform/toolbench/address_parser.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <string>
#include <vector>

#include "platform/toolbench/address_block.h"
#include "platform/toolbench/address_line.h"
#include "platform/toolbench/printed_place.h"

using namespace AddressText;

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
    PrintedLines lines;
    for (const char* line : m_lines) {
        if (!Trimmed(line).empty()) lines.push_back(line);
    }
    const auto find = [&](const std::string& line) {
        std::optional<PrintedPlace> place = ReadAnyPlace(line);
        // What doesn't fit its part would be cut, so such a line stays whole.
        if (place && (place->city.size() >= sizeof details->city ||
                      place->state.size() >= sizeof details->state)) {
            place.reset();
        }
        // Nothing else tells it, so "Salem, OR" above a telephone number will do.
        if (place) place->agreeing = !place->city.empty() + !place->state.empty();
        return place;
    };
    const std::optional<PrintedPlace> found = FindLowest(lines, "", find);
    const PrintedPlace place = found.value_or(PrintedPlace{.first = lines.size(), .count = 0});
    PrintedLines streets(lines.begin(), lines.begin() + place.first);
    if (!place.street.empty()) {
        streets.push_back(place.street);
        details->besidePlace = streets.size();
    }
    for (std::size_t i = 0; i < std::min(streets.size(), std::size(details->streets)); ++i) {
        Put(details->streets[i], streets[i]);
    }
    Put(details->city, place.city);
    Put(details->state, place.state);
    Put(details->zip, place.zip);
    details->stateType = GetStateTypeFromString(details->state);
    lines.erase(lines.begin(), lines.begin() + place.first + place.count);
    // What is too long for a country is a note. A line that no part takes would be lost when the
    // block is put together again.
    if (!lines.empty() && lines[0].size() >= sizeof details->country)
        lines.insert(lines.begin(), "");
    lines.resize(std::max<std::size_t>(lines.size(), 2));
    Put(details->country, lines[0]);
    Put(details->note, lines[1]);
    streets.insert(streets.end(), lines.begin() + 2, lines.end());
    for (std::size_t i = 0; i < streets.size(); ++i) Put(details->editedStreets[i], streets[i]);

    details->result = streets.empty() && !found ? Result::ok
                      : !found                  ? AddressResult::noPlace
                      : place.city.empty()      ? AddressResult::noCity
                      : place.state.empty() && !IsBritishPostcode(place.zip)
                          ? AddressResult::noState
                      : place.zip.empty() ? AddressResult::noZip
                                          : Result::ok;
    details->showsDialog = asksIfUnclear && details->result != Result::ok;
    return details->result;
}

ResultCode AddressBlockParser::ComposeAddressBlock(AddressDetailType* edited,
                                                   const AddressDetailType* before) {
    const auto isUsed = [](const auto& line) { return line[0] != 0; };
    std::string place = JoinPlace(edited->city, edited->state, edited->zip), zip;
    if (place.size() >= sizeof(AddressLine)) {
        place = JoinPlace(edited->city, edited->state, "");
        zip = edited->zip;
    }
    std::vector<std::string> lines(std::begin(edited->editedStreets),
                                   std::end(edited->editedStreets));
    lines.insert(lines.end(), {place, zip, edited->country, edited->note});
    // A street that stood on the line of the place goes back there if it has no room.
    const int street = before ? before->besidePlace - 1 : -1;
    if (street >= 0 && std::ranges::count_if(lines, isUsed) > addressLines) {
        std::string& line = lines[std::size(edited->editedStreets)];
        line = JoinPlace(lines[street], line, "");
        lines[street].clear();
    }
    std::erase(lines, "");
    const bool fits = lines.size() <= addressLines && std::ranges::all_of(lines, [](auto& line) {
                          return line.size() < sizeof(AddressLine);
                      });
    if (!fits && before && std::ranges::any_of(before->block, isUsed)) {
        std::memmove(edited->block, before->block, sizeof edited->block);
        return AddressResult::tooLong;
    }
    lines.resize(addressLines);
    for (int i = 0; i < addressLines; ++i) Put(edited->block[i], lines[i]);
    return fits ? Result::ok : AddressResult::tooLong;
}
