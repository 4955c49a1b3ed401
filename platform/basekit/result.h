// Result codes of the product family: 0 or a positive value is success, a negative value is a
// failure whose upper 16 bits are 0x8004 (or one of the four general codes).
#pragma once

#include <cstdint>

using ResultCode = std::int32_t;

namespace Result {

constexpr ResultCode Code(std::uint32_t bits) { return static_cast<ResultCode>(bits); }
constexpr bool Failed(ResultCode code) { return code < 0; }

inline constexpr ResultCode ok = 0;
inline constexpr ResultCode fail = Code(0x80004005);
inline constexpr ResultCode nullPointer = Code(0x80004003);
inline constexpr ResultCode invalidArgument = Code(0x80070057);

}  // namespace Result
