// The names that the company pays through its bank's bill payment service.
#pragma once

#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

struct PayeeTag {
    std::uint32_t bankID = 0;
    // What the bank calls the payee.
    char id[33] = {};
};

// Whether the name is a payee. Answers from the company file, and so knows what other users did.
bool ReadPayee(const ElementRef& name, PayeeTag* payee);
Util::Status WritePayee(const ElementRef& name, const PayeeTag& payee);
