// What was entered before the company charged sales tax has no tax code, and so isn't taxed. Nor
// are taxable customers without a tax item, from before the company chose the usual one.
#pragma once

#include <vector>

#include "platform/basekit/status.h"

struct Untaxed {
    std::vector<int> items, customers;  // their record numbers
};

Untaxed FindUntaxed();
Untaxed FindWithoutTaxItem();
// Gives them what new ones begin with: all of them, or none.
Util::Status MakeTaxable(const Untaxed& untaxed);
