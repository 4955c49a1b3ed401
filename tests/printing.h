// How failing tests print our own types, for all tests: it is part of their precompiled header, so
// it includes none of our headers.
#pragma once

#include <iosfwd>

struct BalType;

// 12.5, 20%, or what the amount has in place of a number.
void PrintTo(const BalType& amount, std::ostream* out);
