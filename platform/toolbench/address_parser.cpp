#include "platform/toolbench/address_parser.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/codepage.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/toolbench/address_block.h"
#include "platform/toolbench/address_line.h"
#include "platform/toolbench/countries.h"

using namespace AddressText;

namespace {

// What doesn't fit its part would be cut, so such a line stays whole.
bool Fits(const Place& place) {
    return place.city.size() < sizeof AddressDetailType::city &&
           place.state.size() < sizeof AddressDetailType::state;
}

// The street stands first or below whom it leads to, and no house number above it.
bool IsStreet(const std::vector<std::string>& lines, std::size_t at, const Place& place) {
    return at <= 1 && LooksLikeStreet(place) &&
           (at == 0 || lines[0].find_first_of("0123456789") == std::string::npos);
}

// The last line that tells it: one with a ZIP code, or else with a known state, since "Attn: Ann
// Lee, MD" may stand below it. In North America, where lines have a comma, so may "Vendor ID
// 44123".
std::size_t FindPlace(const std::vector<std::string>& lines) {
    constexpr struct {
        bool hasZip, hasComma;
    } kinds[] = {{true, true}, {true, false}, {false, true}};
    const bool mindsComma = IsInNorthAmerica(Preferences().GetCountry());
    for (const auto& [hasZip, hasComma] : kinds) {
        for (std::size_t line = lines.size(); line-- > 0;) {
            const std::optional<Place> place = ReadPlace(lines[line]);
            if (place && Fits(*place) && !IsStreet(lines, line, *place) &&
                place->zip.empty() != hasZip &&
                (!mindsComma || (lines[line].find(',') != std::string::npos) == hasComma)) {
                return line;
            }
        }
    }
    return lines.size();
}

std::vector<std::string> GetUsedLines(const AddressBlock& block) {
    std::vector<std::string> lines;
    for (const char* line : block) {
        if (!WithoutBlanks(line).empty()) lines.push_back(line);
    }
    return lines;
}

// What a person can change in a dialog.
std::vector<std::string> GetParts(const AddressDetailType& details) {
    std::vector<std::string> parts(std::begin(details.editedStreets),
                                   std::end(details.editedStreets));
    parts.insert(parts.end(),
                 {details.city, details.state, details.zip, details.country, details.note});
    return parts;
}

// What a line tells of an entered place, however it joins the parts.
struct Told {
    Told(const AddressDetailType& entered, std::string_view line) {
        std::string rest = CodePage::ToBaseLetters(line);
        const auto take = [&](const char* part) {
            const std::string letters = CodePage::ToBaseLetters(WithoutBlanks(part));
            const std::size_t at = rest.find(letters);
            if (at != rest.npos) rest.erase(at, letters.size());
            return at != rest.npos;
        };
        const bool city = take(entered.city), zip = take(entered.zip), state = take(entered.state);
        all = city && zip && state;
        noOtherWord = std::ranges::none_of(rest, [](unsigned char c) { return std::isalpha(c); });
        // Beside the town may stand its former postcode, also behind a comma.
        rest.erase(0, rest.find_first_not_of(", "));
        nothingElse = std::ranges::none_of(rest, [](unsigned char c) { return std::isalnum(c); }) ||
                      (*entered.city && city && IsPostcode(WithoutBlanks(rest)));
    }
    bool all, noOtherWord, nothingElse;
};

// Puts an entered place among the lines below the addressee, in place of those that tell only a
// part of it. Lines that tell all of it stay as they are.
void AddPlace(const AddressDetailType& entered, const std::vector<std::string>& place,
              std::vector<std::string>& lines) {
    std::vector<std::string> others;
    std::string parts;
    std::size_t at = lines.size();
    for (const std::string& line : lines) {
        const Told told(entered, line);
        if (others.empty() || !told.nothingElse) {
            // A street may be called after the city, but has no ZIP code. Beside the city may stand
            // one that wasn't entered.
            if (!others.empty() && told.all && (*entered.zip || told.noOtherWord)) return;
            others.push_back(line);
        } else {
            parts += line + ' ';
            at = others.size();
        }
    }
    if (Told(entered, parts).all) return;
    lines = others;
    lines.insert(lines.begin() + std::min(at, lines.size()), place.begin(), place.end());
}

bool IsAmong(const std::vector<std::string>& lines, std::string_view text) {
    return std::ranges::any_of(lines, [&](const std::string& line) {
        return CodePage::ToBaseLetters(line) == CodePage::ToBaseLetters(text);
    });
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
    std::vector<std::string> lines = GetUsedLines(m_lines);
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
    const bool isIncomplete =
        details->result == AddressResult::noState || details->result == AddressResult::noZip;
    details->showsDialog =
        asksIfUnclear && isIncomplete && IsInNorthAmerica(Preferences().GetCountry());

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
    if (before && GetParts(*edited) == GetParts(*before)) {
        std::memmove(edited->block, before->block, sizeof edited->block);
        return Result::ok;
    }
    const std::string joined = JoinPlace({edited->city, edited->state, edited->zip});
    std::vector<std::string> place{joined}, lines = GetUsedLines(edited->editedStreets);
    if (joined.size() >= sizeof(AddressLine)) {
        place = {JoinPlace({edited->city, edited->state, ""}), edited->zip};
    }
    const std::vector<std::string> typed =
        before ? GetUsedLines(before->block) : std::vector<std::string>();
    const std::size_t at = FindPlace(typed);
    if (before && at == typed.size()) {
        AddPlace(*edited, place, lines);
    } else {
        const bool isKept =
            at < typed.size() && joined == JoinPlace({before->city, before->state, before->zip});
        if (isKept) place = {typed[at]};
        lines.insert(lines.end(), place.begin(), place.end());
    }
    for (const char* part : {edited->country, edited->note}) {
        if (!IsAmong(lines, part)) lines.push_back(part);
    }
    std::erase(lines, "");
    const bool fits = lines.size() <= addressLines && std::ranges::all_of(lines, [](auto& line) {
                          return line.size() < sizeof(AddressLine);
                      });
    if (!fits && !typed.empty()) {
        std::memmove(edited->block, before->block, sizeof edited->block);
        return AddressResult::tooLong;
    }
    lines.resize(addressLines);
    for (int i = 0; i < addressLines; ++i) Put(edited->block[i], lines[i]);
    return fits ? Result::ok : AddressResult::tooLong;
}
