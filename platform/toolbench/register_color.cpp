#include "platform/toolbench/register_color.h"

#include <array>

namespace {

constexpr GlueColorTag Rgb(std::uint32_t color) {
    const auto wide = [](std::uint32_t part) {
        return static_cast<std::uint16_t>((part & 0xFF) * 0x101);
    };
    return {wide(color >> 16), wide(color >> 8), wide(color)};
}

struct TypeColors {
    GlueColorTag current;
    GlueColorTag before240;
};
// By account type; non-posting accounts last.
constexpr std::array<TypeColors, 16> colors{{
    {Rgb(0xDCEBDD), Rgb(0xC0FFC0)},
    {Rgb(0xDDE6F2), Rgb(0xC0C0FF)},
    {Rgb(0xE4EEDC), Rgb(0xC0FFC0)},
    {Rgb(0xE9E9D8), Rgb(0xFFFFC0)},
    {Rgb(0xEDE9DA), Rgb(0xFFFFC0)},
    {Rgb(0xF3E3D6), Rgb(0xFFD0C0)},
    {Rgb(0xF4DEDE), Rgb(0xFFC0C0)},
    {Rgb(0xF2E2E6), Rgb(0xFFC0C0)},
    {Rgb(0xEEDFEA), Rgb(0xFFC0FF)},
    {Rgb(0xE3E0F0), Rgb(0xE0C0FF)},
    {Rgb(0xDFF0EE), Rgb(0xC0FFFF)},
    {Rgb(0xEFE6DC), Rgb(0xFFE0C0)},
    {Rgb(0xF2E9DF), Rgb(0xFFE0C0)},
    {Rgb(0xE0F1F4), Rgb(0xC0FFFF)},
    {Rgb(0xF3ECE4), Rgb(0xFFE0C0)},
    {Rgb(0xEBEBEB), Rgb(0xE0E0E0)},
}};

}  // namespace

GlueColorTag AccntTypeGetColor(int accountType) {
    return accountType >= 0 && accountType < static_cast<int>(colors.size())
               ? colors[accountType].current
               : GlueColorTag{};
}

bool AccntColorIsOldColor(const GlueColorTag& color, int accountType, int fileVersion) {
    return fileVersion < 240 && accountType >= 0 && accountType < static_cast<int>(colors.size()) &&
           color == colors[accountType].before240;
}
