// Finds the place in the lines of an address.
#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/toolbench/address_parser.h"

// How surely a line tells a place. A note or a street may look like one.
enum class Certainty {
    may,         // "Salem, OR", but also "Attn: Ann Lee, MD"
    namesCity,   // "Leeds LS1 4AP" and "Boise ID 83701", but also "Badge ID 83415"
    hasNoComma,  // "Reno NV 89501", and hardly ever "License PA 19342"
    is,          // "Reno, NV 89501"
};

// Where the lines tell it, and how.
struct PrintedPlace {
    std::string city = {}, state = {}, zip = {};
    std::string street = {};   // before it on the same line
    std::string country = {};  // or whatever stands behind its ZIP code there
    bool namesCity = false;    // surely its city
    bool isDoubtful = false;   // may be a street, as "29 Palms, CA 92277"
    Certainty certainty = Certainty::may;
    // How many parts are those of the address, and how many are others.
    int agreeing = 0, differing = 0;
    // The lines that tell it.
    std::size_t first = 0, count = 1;
};

using PrintedLines = std::vector<std::string>;

// That of a known address. The lines may leave out parts.
std::optional<PrintedPlace> FindPlaceOf(const AddressDetailType& address,
                                        const PrintedLines& lines);
// Only if they tell no other state or ZIP code.
std::optional<PrintedPlace> FindExactly(const AddressDetailType& address,
                                        const PrintedLines& lines);

// For an address of which no city is known.
std::optional<PrintedPlace> ReadAnyPlace(std::string_view line);
using PlaceFinder = std::function<std::optional<PrintedPlace>(const std::string& line)>;
// The lowest place that `find` finds in the lines. Its city may stand on a line above the rest, and
// a county between them.
std::optional<PrintedPlace> FindLowest(const PrintedLines& lines, std::string_view knownState,
                                       const PlaceFinder& find);
