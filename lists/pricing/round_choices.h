// What the roundings that forms offer stand for.
#pragma once

#include <cstdlib>
#include <iterator>

#include "lists/pricing/rounding.h"

struct RoundChoice {
    OvEnumerations::RoundingMethodType method;
    int roundToCents;
    int offsetCents;

    BalType GetRoundTo() const { return Cents(roundToCents); }
    BalType GetOffset() const { return Cents(offsetCents); }

    // Null for a rounding that a user defines, and for a number that is no choice.
    static const RoundChoice* Find(int choice) {
        using enum OvEnumerations::RoundingMethodType;
        static constexpr RoundChoice choices[] = {
            {ROUND_NONE, 1, 0},  {ROUND_UP, 1, 0},    {ROUND_UP, 2, 0},     {ROUND_UP, 5, 0},
            {ROUND_UP, 10, 0},   {ROUND_UP, 25, 0},   {ROUND_UP, 50, 0},    {ROUND_UP, 100, 0},
            {ROUND_UP, 10, -1},  {ROUND_UP, 50, -1},  {ROUND_UP, 50, -5},   {ROUND_UP, 100, -1},
            {ROUND_UP, 100, -2}, {ROUND_UP, 100, -5}, {ROUND_UP, 100, -11},
        };
        return choice >= 0 && choice < std::ssize(choices) ? &choices[choice] : nullptr;
    }

  private:
    static BalType Cents(int cents) {
        return BalType::FromUnits(cents * (BalType::unitsPerWhole / 100), 0);
    }
};
