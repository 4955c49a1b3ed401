// A text without the white space at its ends.
#pragma once

#include <string_view>

namespace Util {

inline constexpr char whiteSpace[] = " \t\n\v\f\r";

constexpr std::string_view TrimmedRight(std::string_view text) {
    return text.substr(0, text.find_last_not_of(whiteSpace) + 1);
}

constexpr std::string_view Trimmed(std::string_view text) {
    text = TrimmedRight(text);
    return text.empty() ? text : text.substr(text.find_first_not_of(whiteSpace));
}

}  // namespace Util
