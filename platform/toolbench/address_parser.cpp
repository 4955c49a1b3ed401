#include "platform/toolbench/address_parser.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <ranges>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/text.h"
#include "platform/toolbench/address_block.h"

using std::string_view;

namespace {

constexpr char separators[] = " ,";

template <std::size_t width>
void Put(char (&place)[width], string_view text) {
    std::memset(place, 0, width);
    text.copy(place, width - 1);
}

string_view Trimmed(string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(separators), text.size()));
    return text.substr(0, text.find_last_not_of(separators) + 1);
}

// Takes so many words from the end of the text if they pass the test.
template <class Test>
string_view TakeLast(string_view& text, int words, Test passes) {
    string_view rest = text;
    std::size_t start = text.size();
    for (int word = 0; word < words; ++word) {
        if (rest.empty()) return {};
        start = rest.find_last_of(separators) + 1;
        rest = Trimmed(rest.substr(0, start));
    }
    const string_view taken = text.substr(start);
    if (!passes(taken)) return {};
    text = rest;
    return taken;
}

// In the pattern 9 stands for a digit and A for a letter.
bool Matches(string_view text, string_view pattern) {
    return std::ranges::equal(text, pattern, [](unsigned char c, char kind) {
        return kind == '9' ? std::isdigit(c) : kind == 'A' ? std::isalpha(c) : c == kind;
    });
}

bool IsZip(string_view text) {
    return std::ranges::any_of(
        std::initializer_list<string_view>{"99999", "99999-9999", "999999999", "A9A9A9", "A9A 9A9"},
        [&](string_view pattern) { return Matches(text, pattern); });
}

bool IsBritishPostcode(string_view text) {
    return std::ranges::any_of(
        std::initializer_list<string_view>{"A9 9AA", "A99 9AA", "A9A 9AA", "AA9 9AA", "AA99 9AA",
                                           "AA9A 9AA"},
        [&](string_view pattern) { return Matches(text, pattern); });
}

bool IsState(string_view text) {
    return GetStateTypeFromString(std::string(text).c_str()) != OvEnumerations::STATE_NONE;
}

struct Place {
    string_view city, state, zip;
    string_view street = {};  // before it on the same line
};

// False for a line that only looks a little like one, as "PO Box 12345" and "12 Elm Ct" do.
bool ReadPlace(string_view line, Place& place) {
    string_view rest = Trimmed(line);
    place = {};
    // A county is optional there.
    if (place.zip = TakeLast(rest, 2, IsBritishPostcode); !place.zip.empty()) {
        const std::size_t comma = rest.rfind(',');
        if (comma != rest.npos) place.state = Trimmed(rest.substr(comma));
        place.city = Trimmed(rest.substr(0, comma));
        return true;
    }
    for (int words = 2; words > 0 && place.zip.empty(); --words) {
        place.zip = TakeLast(rest, words, IsZip);
    }
    for (int words = 3; words > 0 && place.state.empty(); --words) {
        place.state = TakeLast(rest, words, IsState);
    }
    const bool hasComma = line.find(',') != line.npos, hasZip = !place.zip.empty();
    // A province of another country.
    if (place.state.empty() && hasComma && hasZip) {
        place.state = TakeLast(rest, 1, [](string_view word) { return Matches(word, "AA"); });
    }
    place.city = rest;
    return hasComma + hasZip + !place.state.empty() >= 2;
}

// That of a line that tells nothing else.
std::optional<Place> ReadWholePlace(string_view line) {
    Place place;
    // A street has a number or a comma.
    const bool isWhole =
        ReadPlace(line, place) && place.city.find_first_of(",0123456789") == place.city.npos;
    return isWhole ? std::optional(place) : std::nullopt;
}

bool IsNumber(string_view text) { return text.find_first_not_of("0123456789- ") == text.npos; }

// "NV" and "Nevada".
bool IsSameState(string_view a, string_view b) {
    const auto type = GetStateTypeFromString(std::string(a).c_str());
    return Util::EqualIgnoringCase(a, b) ||
           (type != OvEnumerations::STATE_NONE &&
            type == GetStateTypeFromString(std::string(b).c_str()));
}

// One of them may have four digits more.
bool IsSameZip(string_view a, string_view b) { return a.starts_with(b) || b.starts_with(a); }

// Whether the line tells the place of the address, and how. It may leave out parts, but not
// contradict them.
std::optional<Place> FindPlace(string_view line, const AddressDetailType& address) {
    if (!line.empty() && line == ComposePlaceLine(address.city, address.state, address.zip)) {
        return Place{address.city, address.state, address.zip};
    }
    Place place;
    const auto fits = [&] {
        return (place.state.empty() || !*address.state ||
                IsSameState(place.state, address.state)) &&
               IsSameZip(place.zip, address.zip);
    };
    const string_view city = address.city;
    if (city.empty()) {
        const bool isPlace = ReadPlace(line, place) && place.city.empty() && fits();
        return isPlace ? std::optional(place) : std::nullopt;
    }
    for (std::size_t start = 0; start + city.size() <= line.size(); ++start) {
        if (!Util::EqualIgnoringCase(line.substr(start, city.size()), city)) continue;
        const string_view before = line.substr(0, start), after = line.substr(start + city.size());
        ReadPlace(after, place);
        // "12 Reno Ave, Reno, NV 89501".
        const std::string rest(place.city);
        if (Util::FindString(rest.c_str(), address.city, 0, Util::LetterCase::ignore) !=
            Util::notFound) {
            continue;
        }
        const bool hasZip = !place.zip.empty();
        // "Reno, NV 89501", "Paris, France", "Dublin 2" and "Washington D.C. 20001", but not "Reno
        // Towers".
        const bool ends = after.starts_with(',') || IsNumber(place.city) ||
                          (hasZip && Util::EqualIgnoringCase(place.zip, address.zip));
        // "1 Elm St, Reno", "1 Elm St Reno NV" and "28001 Madrid", but neither "c/o Jane Reno" nor
        // "12 Reno Ct".
        const bool hasState = !place.state.empty() && !Util::EqualIgnoringCase(place.state, "Ct");
        const bool begins = before.empty() || IsZip(Trimmed(before)) || before.ends_with(", ") ||
                            (before.ends_with(' ') && (hasZip || hasState));
        if (!ends || !begins || !fits()) continue;
        place.city = city;
        place.street = before;
        return place;
    }
    return std::nullopt;
}

// Joins a place that takes two lines, as "Leeds" above "LS1 4AP". False when none does.
bool JoinPlace(std::span<AddressLine> lines, const AddressDetailType& address) {
    for (std::size_t above = 0; above + 1 < lines.size(); ++above) {
        Place rest;
        ReadPlace(lines[above + 1], rest);
        const bool isRest = rest.city.empty() && !(rest.state.empty() && rest.zip.empty());
        const std::string joined = lines[above] + std::string(", ") + lines[above + 1];
        if (!isRest || !*address.city || !FindPlace(lines[above], address) ||
            !FindPlace(joined, address) || joined.size() >= sizeof(AddressLine)) {
            continue;
        }
        Put(lines[above], joined);
        for (std::size_t next = above + 2; next < lines.size(); ++next) {
            Put(lines[next - 1], std::string(lines[next]));
        }
        *lines.back() = 0;
        return true;
    }
    return false;
}

// Only where the parts of the address can take the place of what the line tells.
std::optional<Place> FindCoveredPlace(string_view line, const AddressDetailType& address) {
    const std::optional<Place> told = FindPlace(line, address);
    if (told && (told->state.empty() || *address.state) && (told->zip.empty() || *address.zip)) {
        return told;
    }
    // It may name the city in other words, or a part may be wrong in it.
    const std::optional<Place> other = ReadWholePlace(line);
    if (!other) return std::nullopt;
    const bool isCity = *address.city && Util::EqualIgnoringCase(other->city, address.city);
    const bool isState = *address.state && IsSameState(other->state, address.state);
    const bool isZip = *address.zip && !other->zip.empty() && IsSameZip(other->zip, address.zip);
    return isCity + isState + isZip >= 2 ? other : std::nullopt;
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
    std::vector<string_view> lines;
    for (const char* line : m_lines) {
        if (!Trimmed(line).empty()) lines.push_back(line);
    }
    Place place;
    auto below = lines.rbegin();
    while (below != lines.rend() && !ReadPlace(*below, place)) ++below;
    const bool found = below != lines.rend();
    std::size_t streets = found ? lines.rend() - below - 1 : lines.size();
    const bool isBritish = found && IsBritishPostcode(place.zip);
    // Its postcode often has a line of its own, below the town.
    if (isBritish && place.city.empty() && streets > 0) {
        place.city = Trimmed(lines[--streets]);
        lines.erase(lines.begin() + streets);
    }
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

std::string ComposePlaceLine(const char* city, const char* state, const char* zip) {
    std::string place = city;
    const auto append = [&](const char* separator, const char* part) {
        if (*part) place += (place.empty() ? "" : separator) + std::string(part);
    };
    append(", ", state);
    append(" ", zip);
    return place.substr(0, sizeof(AddressLine) - 1);
}

void PrintNewPlace(AddressDetailType& address, const AddressDetailType& before) {
    const std::string place = ComposePlaceLine(address.city, address.state, address.zip);
    const std::string formerPlace = ComposePlaceLine(before.city, before.state, before.zip);
    AddressBlock& lines = address.block;
    int last = 0;
    bool isOverwritten = false;
    for (int line = 1; line < addressLines; ++line) {
        if (!*lines[line]) continue;
        last = line;
        if (std::strcmp(lines[line], before.block[line]) == 0) continue;
        if (formerPlace != lines[line] && ReadWholePlace(lines[line])) return;
        isOverwritten |= !formerPlace.empty() && formerPlace == before.block[line];
    }
    if (place == formerPlace && !isOverwritten) return;

    const std::span<AddressLine> below(lines + 1, addressLines - 1);
    const AddressDetailType entered = address;
    if (JoinPlace(below, before)) --last;
    const auto printed =
        std::ranges::find_if(below, [&](const char* line) { return *line && formerPlace == line; });
    if (printed != below.end()) return Put(*printed, place);
    // The lowest line that does, or 0.
    const auto findLine = [&](const AddressDetailType& parts) {
        int line = *parts.city ? last : 0;
        while (line > 0 && !FindPlace(lines[line], parts)) --line;
        return line;
    };
    const int former = findLine(before), present = findLine(address);
    if (present > 0 && present >= former) {
        address = entered;
        return;
    }

    const bool wasTold = former > 0;
    for (int line = last; line > 0; --line) {
        const auto told = wasTold ? FindPlace(lines[line], before) : ReadWholePlace(lines[line]);
        // It may be told in other words than the parts have, but then with a ZIP code.
        if (!told || (!wasTold && *before.city && told->zip.empty())) continue;
        // What the parts have never said stays as the line says it.
        AddressDetailType now = address;
        if (told->city.empty() || !*now.city || Util::EqualIgnoringCase(told->city, now.city)) {
            if (!*now.city && !*before.city) Put(now.city, told->city);
            if (!*now.state && !*before.state) Put(now.state, told->state);
            if (!*now.zip && !*before.zip) Put(now.zip, told->zip);
        }
        const std::string newPlace = ComposePlaceLine(now.city, now.state, now.zip);
        const std::string street(Trimmed(told->street));
        if (street.empty()) return Put(lines[line], newPlace);
        if (last + 1 == addressLines) return;
        std::memmove(lines[line + 2], lines[line + 1], (last - line) * sizeof(AddressLine));
        Put(lines[line], street);
        return Put(lines[line + 1], newPlace);
    }
    if (*address.city && last + 1 < addressLines) Put(lines[last + 1], place);
}

void GetFormalStreetAddr(const char* line1, const char* line2, const char* line3, const char* city,
                         const char* state, const char* zip, AddressLine& street1,
                         AddressLine& street2) {
    AddressDetailType address;
    Put(address.city, city);
    Put(address.state, state);
    Put(address.zip, zip);
    AddressLine lines[3];
    for (int line = 0; const char* text : {line1, line2, line3}) Put(lines[line++], text);
    JoinPlace(lines, address);
    // Only the lowest line: a building may have the name of its city.
    for (AddressLine& line : std::views::reverse(lines)) {
        const std::optional<Place> place = FindCoveredPlace(line, address);
        if (!place) continue;
        Put(line, std::string(Trimmed(place->street)));
        break;
    }
    std::vector<std::string> streets(std::begin(lines), std::end(lines));
    std::erase(streets, "");
    streets.resize(2);
    Put(street1, streets[0]);
    Put(street2, streets[1]);
}
