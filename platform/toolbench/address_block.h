// The five lines of an address whose parts are kept apart.
#pragma once

#include <string>

#include "platform/toolbench/address_parser.h"

// As "Salem, OR 97301". Cut to the length of a line, but for the ZIP code.
std::string ComposePlaceLine(const char* city, const char* state, const char* zip);
// Also for a line that writes it in another way, as former versions wrote "Zug, 6300", "2000
// Sydney" and "Cape Town, Western Cape 8001".
bool IsPlaceLine(const std::string& line, const char* city, const char* state, const char* zip);

// The first two of the lines that a form shows beside the city, the state and the ZIP code: without
// the one that is composed of these.
void GetFormalStreetAddr(const char* line1, const char* line2, const char* line3, const char* city,
                         const char* state, const char* zip, AddressLine& street1,
                         AddressLine& street2);

// The first line names the addressee, and stays. Parts that are empty take no line.
void ComposeAddrBlockFromAddrFields(AddressBlock& block, const char* street1, const char* street2,
                                    const char* city, const char* state, const char* zip);
