// The files of settings that people write themselves.
#pragma once

#include <algorithm>
#include <string_view>

#include <toml++/toml.h>

// As toml::parse, which also throws toml::parse_error. A line that is longer than anybody writes is
// refused before, because a key of ten thousand parts would end the program.
inline toml::table ParseWrittenToml(std::string_view text) {
    constexpr std::size_t longestLine = 4000;
    toml::source_index line = 1;
    for (std::size_t start = 0, end = 0; end != text.npos; start = end + 1, ++line) {
        end = text.find('\n', start);
        if (std::min(end, text.size()) - start > longestLine) {
            throw toml::parse_error("A line is too long.", toml::source_position{line, 1});
        }
    }
    return toml::parse(text);
}
