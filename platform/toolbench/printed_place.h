// Finds the place in the lines of an address.
#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/toolbench/address_parser.h"

// Where the lines tell it, and how.
struct PrintedPlace {
    std::string city = {}, state = {}, zip = {};
    std::string street = {};  // before it on the same line
    bool namesCity = false;   // surely its city
    bool isDoubtful = false;  // may be a street, as "29 Palms, CA 92277"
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
// Only if hardly anything else looks like it, as "Reno, NV 89501".
std::optional<PrintedPlace> ReadWholePlace(std::string_view line);
using PlaceFinder = std::function<std::optional<PrintedPlace>(const std::string& line)>;
// The lowest place that `find` finds in the lines. Its city may stand on a line above the rest, and
// a county between them.
std::optional<PrintedPlace> FindLowest(const PrintedLines& lines, std::string_view knownState,
                                       const PlaceFinder& find);
