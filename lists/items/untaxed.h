// What was entered before the company charged sales tax has no tax code, and so isn't taxed.
#pragma once

#include <vector>

#include "platform/basekit/status.h"

struct Untaxed {
    std::vector<int> items, customers;  // their record numbers
};

Untaxed FindUntaxed();
// Gives them what new ones begin with: all of them, or none.
Util::Status MakeTaxable(const Untaxed& untaxed);
