// The name for an element that the application makes itself, when one of the company's own may have
// it already.
#pragma once

#include <string>

#include "platform/rollbook/element.h"

// Puts stars in front of the name until no element has it, or the list can hold no longer one.
template <class Element>
std::string FreeName(std::string name, std::size_t longest) {
    Element other;
    while (name.size() < longest && other.StringToItem(name.c_str(), searchExact, 0)) {
        name.insert(0, 1, '*');
    }
    return name;
}
