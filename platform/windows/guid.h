// Globally unique identifiers, and their text: {086E176F-79E4-4900-A1E3-9FEC8812518A}.
#pragma once

#include <cstdint>
#include <string>

#include "platform/basekit/result.h"

struct GUID {
    std::uint32_t Data1;
    std::uint16_t Data2;
    std::uint16_t Data3;
    std::uint8_t Data4[8];

    bool operator==(const GUID&) const = default;
};
inline constexpr GUID GUID_NULL{};
// With the terminator.
inline constexpr int guidTextSize = 39;
inline constexpr ResultCode notAGuid = Result::Code(0x800401F3);

// A random one.
GUID NewGuid();
// In capital letters.
std::string StringFromGUID2(const GUID& guid);
// Takes small letters too. Any other text is notAGuid, and leaves `guid` as it was.
ResultCode CLSIDFromString(const char* text, GUID& guid);
