// Several words in a sentence.
#pragma once

#include <string>
#include <vector>

inline std::string Enumerate(const std::vector<std::string>& words, const char* beforeLast) {
    std::string text;
    for (std::size_t i = 0; i < words.size(); ++i) {
        text += (i == 0 ? "" : i + 1 < words.size() ? ", " : beforeLast) + words[i];
    }
    return text;
}

// "a, b or c", and "a, b and c".
inline std::string OneOf(const std::vector<std::string>& words) { return Enumerate(words, " or "); }
inline std::string AllOf(const std::vector<std::string>& words) {
    return Enumerate(words, " and ");
}
