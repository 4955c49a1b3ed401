// Now, as records keep it.
#pragma once

#include <cstdint>
#include <ctime>

inline std::int32_t GetOVSystemTime() { return static_cast<std::int32_t>(std::time(nullptr)); }
