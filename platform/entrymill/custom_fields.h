// What the custom fields of its name said when a transaction was entered.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "platform/basekit/status.h"

struct NameCustomField {
    std::int16_t globalIndex = -1;  // of the field's definition; -1 in a slot that isn't used
    std::string text;

    bool operator==(const NameCustomField&) const = default;
};
using NameCustomFields = std::array<NameCustomField, 30>;

// By the record number of the header.
Util::Status ReadCustomFields(int transaction, NameCustomFields& fields);
Util::Status WriteCustomFields(int transaction, const NameCustomFields& fields);
