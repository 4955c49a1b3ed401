// FNV-1a: a number that differs for bytes that differ in one place.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

constexpr std::uint32_t Checksum(std::span<const std::byte> bytes, std::uint32_t extra = 0) {
    constexpr std::uint32_t basis = 2'166'136'261, prime = 16'777'619;
    std::uint32_t sum = basis + extra;
    for (const std::byte each : bytes) sum = (sum ^ std::to_integer<std::uint32_t>(each)) * prime;
    return sum;
}
