// For this folder alone.
#pragma once

#include <string>
#include <vector>

#include "platform/rollbook/types.h"

// The columns in which transactions name elements of a list.
struct NamingColumns {
    std::vector<std::string> ofHeaders, ofLines;
};
NamingColumns GetNamingColumns(OvEnumerations::EdListTypeType list);
