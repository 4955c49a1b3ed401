// The quantity that many records begin with.
#pragma once

#include "platform/basekit/baltype.h"

// What an empty cell holds.
inline constexpr BalType refBalEmptyQty{BalType::blank | BalType::neverSet | BalType::quantity, {}};
