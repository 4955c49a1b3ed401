// Names of people as texts.
#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "lists/names/el_name.h"
#include "platform/toolbench/name_order.h"

namespace {

// What stands after a comma without being a first name.
bool IsSuffix(const std::string& tail) {
    if (tail.find('.') != std::string::npos) return true;
    const std::string word = tail.substr(std::min(tail.find_first_not_of(" \t"), tail.size()));
    for (const char* suffix : {"Jr", "Sr", "PhD", "MD", "DDS", "RN", "I", "II", "III", "IV"}) {
        if (StrCompare(word.c_str(), suffix) == 0) return true;
    }
    return false;
}

// The last of them holds whatever follows it.
std::vector<std::string> GetWords(const std::string& text) {
    constexpr std::size_t mostWords = 7;
    std::vector<std::string> words;
    std::size_t start = 0;
    while (words.size() + 1 < mostWords) {
        const std::size_t end = text.find(' ', start);
        if (end == std::string::npos) break;
        words.push_back(text.substr(start, end - start));
        start = std::min(text.find_first_not_of(' ', end), text.size());
    }
    words.push_back(text.substr(start));
    return words;
}

void Copy(const std::string& part, char* to, std::size_t longest) {
    to[part.copy(to, longest)] = 0;
}

}  // namespace

void NameSplit(const char* full, char* first, char* middle, char* last) {
    const std::string text = full;
    std::string firstName, middleName, lastName = text;
    const std::size_t comma = text.rfind(',');
    const bool hasComma = comma != std::string::npos;
    const bool hasSuffix = hasComma && IsSuffix(text.substr(comma + 1));
    constexpr std::size_t longestSuffix = 6;
    if (hasComma && (!hasSuffix || text.size() - comma > longestSuffix)) {
        lastName = text.substr(0, comma);
        firstName = text.substr(std::min(text.find_first_not_of(' ', comma + 1), text.size()));
        const std::size_t blank = firstName.rfind(' ');
        if (blank != std::string::npos && blank > 0 && firstName[blank - 1] != '.') {
            middleName = firstName.substr(blank + 1);
            firstName.resize(blank);
        }
    } else if (const std::vector<std::string> words = GetWords(text); words.size() > 1) {
        std::size_t next = 0;
        firstName = words[next++];
        const std::size_t afterLast = words.size() - hasSuffix;
        // A title belongs to the first name.
        if (firstName.find('.') != std::string::npos && afterLast > 2) {
            firstName += " " + words[next++];
        }
        if (next + 1 < afterLast) middleName = words[next++];
        lastName = words[next++];
        while (next < words.size()) lastName += " " + words[next++];
    }
    Copy(firstName, first, 25);
    Copy(middleName, middle, 5);
    Copy(lastName, last, 25);
}
