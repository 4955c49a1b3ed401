#include "platform/toolbench/address_parser.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/codepage.h"
#include "platform/toolbench/address_block.h"
#include "platform/toolbench/address_line.h"

using namespace AddressText;

namespace {

// What doesn't fit its part would be cut, so such a line stays whole.
bool Fits(const Place& place) {
    return place.city.size() < sizeof AddressDetailType::city &&
           place.state.size() < sizeof AddressDetailType::state;
}

// The last line that tells it: one with a ZIP code, or else with a known state, since "Attn: Ann
// Lee, MD" may stand below it.
std::size_t FindPlace(const std::vector<std::string>& lines) {
    for (const bool hasZip : {true, false}) {
        for (std::size_t line = lines.size(); line-- > 0;) {
            const std::optional<Place> place = ReadPlace(lines[line]);
            if (place && Fits(*place) && place->zip.empty() != hasZip) return line;
        }
    }
    return lines.size();
}

// Whether the line has nothing but parts that were entered, however it joins them.
bool HasOnly(const AddressDetailType& entered, std::string_view line) {
    std::string rest = CodePage::ToBaseLetters(line);
    for (const char* part : {entered.city, entered.zip, entered.state}) {
        const std::string letters = CodePage::ToBaseLetters(WithoutBlanks(part));
        if (const std::size_t at = rest.find(letters); at != rest.npos) {
            rest.erase(at, letters.size());
        }
    }
    return std::ranges::none_of(rest, [](unsigned char c) { return std::isalnum(c); });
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
    std::vector<std::string> lines;
    for (const char* line : m_lines) {
        if (!WithoutBlanks(line).empty()) lines.push_back(line);
    }
    const bool isEmpty = lines.empty();
    const std::size_t at = FindPlace(lines);
    const bool isFound = at < lines.size();
    const Place place = isFound ? *ReadPlace(lines[at]) : Place();
    Put(details->city, place.city);
    Put(details->state, place.state);
    Put(details->zip, place.zip);
    details->stateType = GetStateTypeFromString(details->state);
    details->result = isEmpty                                        ? Result::ok
                      : !isFound                                     ? AddressResult::noPlace
                      : place.state.empty() && NeedsState(place.zip) ? AddressResult::noState
                      : place.zip.empty()                            ? AddressResult::noZip
                                                                     : Result::ok;
    details->showsDialog = asksIfUnclear && details->result != Result::ok;

    std::vector<std::string> streets(lines.begin(), lines.begin() + at);
    for (std::size_t i = 0; i < std::min(streets.size(), std::size(details->streets)); ++i) {
        Put(details->streets[i], streets[i]);
    }
    // Below the place stand the country and a note.
    lines.erase(lines.begin(), lines.begin() + at + isFound);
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
    streets.insert(streets.begin() + !streets.empty(), lines.begin(), lines.end());
    for (std::size_t i = 0; i < streets.size(); ++i) Put(details->editedStreets[i], streets[i]);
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
    // A place that the parser didn't find still stands among the lines below the addressee.
    const bool isAmongLines = before && !*before->city;
    std::vector<std::string> lines;
    std::optional<std::size_t> placeOfOld;
    for (const char* line : edited->editedStreets) {
        if (!*line) continue;
        if (isAmongLines && !lines.empty() && HasOnly(*edited, line)) {
            placeOfOld = lines.size();
        } else {
            lines.push_back(line);
        }
    }
    lines.insert(lines.begin() + placeOfOld.value_or(lines.size()), {place, zip});
    lines.insert(lines.end(), {edited->country, edited->note});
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
