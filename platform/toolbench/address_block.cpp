#include "platform/toolbench/address_block.h"

#include <algorithm>

#include "platform/toolbench/address_line.h"
#include "platform/toolbench/printed_place.h"

using namespace AddressText;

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
