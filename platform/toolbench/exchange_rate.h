// Exchange rates as numbers, and as people read and type them: like amounts, but without groups.
#pragma once

#include <bit>
#include <cstdint>
#include <string>

// Stands for no rate. It is known by its bits: compilers may round when they compare numbers.
inline constexpr std::uint32_t noRateBits = 0xDEADC0DE;
inline constexpr float noRate = std::bit_cast<float>(noRateBits);
constexpr bool IsNoRate(float rate) { return std::bit_cast<std::uint32_t>(rate) == noRateBits; }

// With six decimals, as lists show it; empty for no rate.
std::string RateToString(float rate);
// With the decimals that it has, as forms show it. An empty text is no rate.
std::string WriteRate(float rate);
bool ReadRate(const std::string& text, float& rate);
