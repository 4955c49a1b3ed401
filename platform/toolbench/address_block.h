// The five lines of an address whose parts are kept apart.
#pragma once

#include <cstdio>
#include <string>

#include "platform/toolbench/address_parser.h"

// As "Salem, OR 97301", cut to the length of a line.
std::string ComposePlaceLine(const char* city, const char* state, const char* zip);

enum class PlaceOnLine { none, afterStreet, withoutCity, alone };
// Fills in the city, state and ZIP code of a place that has the line to itself.
PlaceOnLine ReadPlaceLine(const char* line, AddressDetailType& place);

// The first line names the addressee, and stays. Parts that are empty take no line.
inline void ComposeAddrBlockFromAddrFields(AddressBlock& block, const char* street1,
                                           const char* street2, const char* city,
                                           OvEnumerations::StateType state, const char* zip) {
    const std::string place = ComposePlaceLine(city, StateNameFromStateType(state), zip);
    int line = 1;
    for (const char* text : {street1, street2, place.c_str()}) {
        if (*text) std::snprintf(block[line++], sizeof(AddressLine), "%.41s", text);
    }
    while (line < addressLines) *block[line++] = 0;
}
