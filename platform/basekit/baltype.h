// Money amounts and quantities as records hold them: nine bytes, a flag byte and a decimal.
#pragma once

#include <cstdint>

// A decimal number in the IEEE 754 decimal64 encoding.
struct OVDecimal64 {
    std::uint64_t bits = 0;
};

#pragma pack(push, 1)
struct BalType {
    enum Flag : std::uint8_t {
        quantity = 0x01,
        overflow = 0x04,
        percentage = 0x08,
        neverSet = 0x10,
        blank = 0x20,
    };
    std::uint8_t flags = blank;
    OVDecimal64 value;
};
#pragma pack(pop)
static_assert(sizeof(BalType) == 9 && alignof(BalType) == 1);
