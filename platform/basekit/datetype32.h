// A date in four bytes. Compared as an unsigned 32-bit number, dates sort by time; the null date
// is the smallest. Records hold dates on 2-byte boundaries.
#pragma once

#include <bit>
#include <compare>
#include <cstdint>

static_assert(std::endian::native == std::endian::little);

struct DateType32 {
    std::uint8_t day = 0;
    std::uint8_t month = 0;
    std::uint16_t year = 0;

    std::uint32_t Sortable() const { return std::bit_cast<std::uint32_t>(*this); }
    bool IsSet() const { return day != 0 && month != 0 && year != 0; }
    bool operator==(const DateType32&) const = default;
    std::strong_ordering operator<=>(const DateType32& other) const {
        return Sortable() <=> other.Sortable();
    }
};
static_assert(sizeof(DateType32) == 4 && alignof(DateType32) == 2);

inline constexpr DateType32 NullDate;
