// The order of full names, whose levels are joined by colons: level by level, so that the parts of
// an element come right after it.
#pragma once

#include <string>
#include <string_view>

#include "platform/toolbench/name_order.h"

// Negative, zero or positive.
inline int GlueCompare(std::string_view a, std::string_view b) {
    const auto takeLevel = [](std::string_view& name) {
        const std::string level(name.substr(0, name.find(':')));
        name.remove_prefix(level.size() + (level.size() < name.size()));
        return level;
    };
    int order = 0;
    while (order == 0 && !(a.empty() && b.empty())) {
        order = StrCompare(takeLevel(a).c_str(), takeLevel(b).c_str());
    }
    return order;
}
