// Texts are 8-bit Windows-1252 inside the application and UTF-8 outside it. The five bytes that
// the code page leaves undefined stand for the control characters of the same number, so that
// every stored text survives the way there and back.
#pragma once

#include <string>
#include <string_view>

namespace CodePage {

// Such a text is the same in both.
bool IsAscii(std::string_view text);

std::string ToUtf8(std::string_view text);

enum class Conversion {
    exact,
    replaced,  // characters without an 8-bit form became question marks
    invalid,   // not UTF-8: the result is empty
};
Conversion FromUtf8(std::string_view utf8, std::string& text);
// A lone half of a surrogate pair makes the text invalid.
Conversion FromUtf16(std::u16string_view utf16, std::string& text);

// What a terminal would take for an order, were it written there.
bool IsControl(unsigned char character);

// The small letter of a capital one, and every other character as it is.
char ToLower(char character);

// The letters by which people sort and find a text: small ones without accents, and two for one
// that stands for two, such as a ligature.
std::string ToBaseLetters(std::string_view text);
void AppendBaseLetters(std::string_view text, std::string& letters);

}  // namespace CodePage
