/*
 * Composes the line that tells the place, and recognises it again among free lines, so that a form
 * can drop it or a block can take it in. Both directions rest on JoinPlace, and recognition falls
 * back on ReadPlace for other spellings.
 */
#include "platform/toolbench/address_block.h"

#include <algorithm>
#include <vector>

#include "platform/toolbench/address_line.h"

using namespace AddressText;

std::string ComposePlaceLine(const char* city, const char* state, const char* zip) {
    const std::string place = JoinPlace({city, state, zip});
    if (place.size() < sizeof(AddressLine)) return place;
    // The ZIP code matters more than the end of the state's name.
    std::string last(WithoutBlanks(zip));
    if (!place.ends_with(last)) return place.substr(0, sizeof(AddressLine) - 1);
    // Town and state give way to the ZIP code: "97301" and its blank take 6 of the 41 characters,
    // which leaves 35.
    if (!last.empty()) last.insert(0, " ");
    return JoinPlace({city, state, ""}).substr(0, sizeof(AddressLine) - 1 - last.size()) + last;
}

bool IsPlaceLine(const std::string& line, const char* city, const char* state, const char* zip) {
    const Place place{city, state, zip};
    return line == ComposePlaceLine(city, state, zip) || line == JoinPlace(place, true) ||
           line == JoinPlace({city, state, ""}) + ' ' + zip || ReadPlace(line) == place;
}

void GetFormalStreetAddr(const char* line1, const char* line2, const char* line3, const char* city,
                         const char* state, const char* zip, AddressLine& street1,
                         AddressLine& street2) {
    std::vector<std::string> lines{line1, line2, line3};
    std::erase_if(lines,
                  [&](const std::string& line) { return IsPlaceLine(line, city, state, zip); });
    std::erase(lines, "");
    // Padding with empty strings gives both streets a line to copy, and so clears the one that has
    // none.
    lines.resize(2);
    Put(street1, lines[0]);
    Put(street2, lines[1]);
}

void ComposeAddrBlockFromAddrFields(AddressBlock& block, const char* street1, const char* street2,
                                    const char* city, const char* state, const char* zip) {
    std::vector<std::string> lines{street1, street2, ComposePlaceLine(city, state, zip)};
    std::erase(lines, "");
    // At most three lines are used, so the padding also clears what the block held below them.
    lines.resize(addressLines - 1);
    for (int line = 1; line < addressLines; ++line) Put(block[line], lines[line - 1]);
}
