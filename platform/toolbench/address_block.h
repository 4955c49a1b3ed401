// The five lines of an address whose parts are kept apart.
#pragma once

#include <string>
#include <string_view>

#include "platform/toolbench/address_parser.h"

// As "Salem, OR 97301" or "Leeds, LS1 4AP".
std::string JoinPlace(std::string_view city, std::string_view state, std::string_view zip);
// Cut to the length of a line, but for the ZIP code.
std::string ComposePlaceLine(const char* city, const char* state, const char* zip);

// The parts of an address, and the lines with them, were changed since `before`. Makes the lines
// tell the place that its parts name. It replaces the one that the parts named before, or else a
// line that surely tells a place and no more, such as "Reno, NV 89501". Otherwise it comes below
// the lines: they may tell a place in a way that could also be a street or a note, and none is
// lost. Lines that tell it already stay, and so does a place that was entered in them along with
// the parts.
void PrintNewPlace(AddressDetailType& address, const AddressDetailType& before);

// The first two of the lines that a form shows beside the city, the state and the ZIP code: without
// the place that these tell.
void GetFormalStreetAddr(const char* line1, const char* line2, const char* line3, const char* city,
                         const char* state, const char* zip, AddressLine& street1,
                         AddressLine& street2);

// The first line names the addressee, and stays. Parts that are empty take no line.
void ComposeAddrBlockFromAddrFields(AddressBlock& block, const char* street1, const char* street2,
                                    const char* city, const char* state, const char* zip);
