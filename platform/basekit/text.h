// Comparing, finding and formatting 8-bit texts. Letter case is that of the application's code
// page, so that accented letters match too. A null text counts as an empty one.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <initializer_list>
#include <string_view>

namespace Util {

enum class LetterCase { ignore = 0, exact = 1 };

// Negative, zero or positive as `a` sorts before, with or after `b`.
int CompareStrings(const char* a, const char* b, LetterCase letterCase);
// Compares at most `length` characters.
int CompareStrings(const char* a, const char* b, std::size_t length, LetterCase letterCase);
inline bool EqualIgnoringCase(const char* a, const char* b) {
    return CompareStrings(a, b, LetterCase::ignore) == 0;
}
bool EqualIgnoringCase(std::string_view a, std::string_view b);

inline constexpr std::size_t notFound = static_cast<std::size_t>(-1);

// The position of the first `sought` in `text` from `start` on, or notFound. An empty text is
// found nowhere.
std::size_t FindString(const char* text, const char* sought, std::size_t start = 0,
                       LetterCase letterCase = LetterCase::exact);

// Formats as printf does. The caller frees the text through the memory manager; null when the
// values can't be formatted.
[[gnu::format(printf, 1, 0)]] char* FormatStringV(const char* format, std::va_list arguments);

}  // namespace Util

// The texts joined to a new one, which the caller frees through the memory manager.
char* CatStrings(std::initializer_list<const char*> texts);

// Removes the trailing `blank` characters of a text of at most `length` characters, in place.
void StrRStrip(char* text, char blank, std::size_t length);
