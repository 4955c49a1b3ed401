// The five lines of an address whose parts are kept apart.
#pragma once

#include <cstdio>
#include <string>

#include "platform/toolbench/address_parser.h"

// The first line names the addressee, and stays. Parts that are empty take no line.
inline void ComposeAddrBlockFromAddrFields(AddressBlock& block, const char* street1,
                                           const char* street2, const char* city,
                                           OvEnumerations::StateType state, const char* zip) {
    std::string place = city;
    const auto append = [&](const char* separator, const char* part) {
        if (*part) place += (place.empty() ? "" : separator) + std::string(part);
    };
    append(", ", StateNameFromStateType(state));
    append(" ", zip);
    int line = 1;
    for (const char* text : {street1, street2, place.c_str()}) {
        if (*text) std::snprintf(block[line++], sizeof(AddressLine), "%.41s", text);
    }
    while (line < addressLines) *block[line++] = 0;
}
