// The colours of account registers: each type of account has its own until somebody chooses one.
#pragma once

#include <cstdint>

struct GlueColorTag {
    std::uint16_t red = 0;
    std::uint16_t green = 0;
    std::uint16_t blue = 0;

    bool operator==(const GlueColorTag&) const = default;
};

GlueColorTag AccntTypeGetColor(int accountType);
// Whether it is the type's colour of an older file version, which nobody chose.
bool AccntColorIsOldColor(const GlueColorTag& color, int accountType, int fileVersion);
