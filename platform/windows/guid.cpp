/*
 * Makes random GUIDs and converts them to text and back. Both directions use the same form with
 * braces and dashes.
 */
#include "platform/windows/guid.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <random>
#include <string_view>

GUID NewGuid() {
    std::random_device random;
    GUID guid{
        random(), static_cast<std::uint16_t>(random()), static_cast<std::uint16_t>(random()), {}};
    for (std::uint8_t& byte : guid.Data4) byte = static_cast<std::uint8_t>(random());
    return guid;
}

std::string StringFromGUID2(const GUID& guid) {
    const std::uint8_t* last = guid.Data4;
    // 32 digits, 4 dashes and 2 braces are 38 characters; the terminator makes 39.
    char text[guidTextSize];
    std::snprintf(text, sizeof text, "{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}",
                  guid.Data1, guid.Data2, guid.Data3, last[0], last[1], last[2], last[3], last[4],
                  last[5], last[6], last[7]);
    return text;
}

ResultCode CLSIDFromString(const char* text, GUID& guid) {
    constexpr std::string_view pattern = "{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}";
    // The character is taken as unsigned because isxdigit is undefined for negative values.
    const auto fits = [](unsigned char given, char wanted) {
        return wanted == 'x' ? std::isxdigit(given) != 0 : given == wanted;
    };
    // The whole text, its length included, is checked before sscanf runs, which could otherwise
    // stop halfway and leave `guid` partly filled.
    if (!std::ranges::equal(std::string_view(text), pattern, fits)) return notAGuid;
    std::uint8_t* last = guid.Data4;
    std::sscanf(text, "{%8x-%4hx-%4hx-%2hhx%2hhx-%2hhx%2hhx%2hhx%2hhx%2hhx%2hhx}", &guid.Data1,
                &guid.Data2, &guid.Data3, last, last + 1, last + 2, last + 3, last + 4, last + 5,
                last + 6, last + 7);
    return Result::ok;
}
