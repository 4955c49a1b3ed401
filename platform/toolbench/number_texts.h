// Numbers in texts that programs wrote.
#pragma once

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>

// The decimal number with which the text begins, after any blanks; 0 without one.
inline double String2Double(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" +"), text.size()));
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed);
    return std::isfinite(number) ? number : 0;
}
