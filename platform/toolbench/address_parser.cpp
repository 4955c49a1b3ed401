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

namespace {

std::optional<PrintedPlace> FindPlace(const PrintedLines& lines) {
    // "Attn: Ann Lee, MD" and "Vendor ID 44123" may stand below it.
    for (const Certainty least :
         {Certainty::is, Certainty::hasNoComma, Certainty::namesCity, Certainty::may}) {
        const auto find = [&](const std::string& line) {
            std::optional<PrintedPlace> place = ReadAnyPlace(line);
            // What doesn't fit its part would be cut, so such a line stays whole.
            if (place &&
                (place->certainty < least || place->city.size() >= sizeof AddressDetailType::city ||
                 place->state.size() >= sizeof AddressDetailType::state)) {
                place.reset();
            }
            // Nothing else tells it, so "Salem, OR" above a telephone number will do.
            if (place) place->agreeing = !place->city.empty() + !place->state.empty();
            return place;
        };
        const std::optional<PrintedPlace> place = FindLowest(lines, "", find);
        if (place) return place;
    }
    return std::nullopt;
}

}  // namespace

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
    const bool isEmpty = lines.empty();
    const std::optional<PrintedPlace> found = FindPlace(lines);
    const PrintedPlace place = found.value_or(PrintedPlace{.first = lines.size(), .count = 0});
    Put(details->city, place.city);
    Put(details->state, place.state);
    Put(details->zip, place.zip);
    details->stateType = GetStateTypeFromString(details->state);

    PrintedLines streets(lines.begin(), lines.begin() + place.first);
    if (!place.street.empty()) streets.push_back(place.street);
    details->sharesLine = !place.street.empty();
    for (std::size_t i = 0; i < std::min(streets.size(), std::size(details->streets)); ++i) {
        Put(details->streets[i], streets[i]);
    }
    // Below the place stand the country and a note.
    lines.erase(lines.begin(), lines.begin() + place.first + place.count);
    const auto take = [&](auto& part) {
        const auto fits = [&](const std::string& line) { return line.size() < sizeof part; };
        const auto line = std::ranges::find_if(lines, fits);
        if (line == lines.end()) return;
        Put(part, *line);
        lines.erase(line);
    };
    take(details->country);
    take(details->note);
    // What no part takes would be lost when the block is put together again. It comes below the
    // addressee.
    streets.insert(streets.begin() + (streets.size() > details->sharesLine), lines.begin(),
                   lines.end());
    for (std::size_t i = 0; i < streets.size(); ++i) Put(details->editedStreets[i], streets[i]);

    const bool needsState = !IsBritishPostcode(place.zip);
    details->result = isEmpty                             ? Result::ok
                      : !found                            ? AddressResult::noPlace
                      : place.city.empty()                ? AddressResult::noCity
                      : place.state.empty() && needsState ? AddressResult::noState
                      : place.zip.empty()                 ? AddressResult::noZip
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
    std::erase(lines, "");
    const auto at = std::ranges::find(lines, place);
    if (lines.size() > addressLines && before && before->sharesLine && at != lines.begin() &&
        at != lines.end()) {
        *at = JoinPlace(at[-1], *at, "");
        lines.erase(at - 1);
    }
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
