// Texts of a fixed width, as records hold them: the width includes the terminator.
#pragma once

#include <cstddef>
#include <cstring>
#include <string>
#include <string_view>

// Takes what fits of the text and clears the rest of the place.
void StoreText(char* place, std::size_t width, const char* text);
template <std::size_t width>
void StoreText(char (&place)[width], const char* text) {
    StoreText(place, width, text);
}

// Whether the text leaves room for its terminator.
template <std::size_t width>
bool Fits(const char (&text)[width]) {
    return std::memchr(text, 0, width) != nullptr;
}

// What the setter and the validator of a text take: any text, of which it keeps one character more
// than fits. It reads like an array of the field's width, and also when it is too long like a C
// string. Being a copy, it stays good while the record that it came from changes.
template <std::size_t width>
class FieldText {
  public:
    using Characters = char[width];

    // An array of the field's width needs no terminator.
    FieldText(const char* text) { StoreText(m_text, text ? text : ""); }
    FieldText(std::string_view text) : m_text{} { text.copy(m_text, width); }
    FieldText(const std::string& text) : FieldText(text.c_str()) {}

    operator const Characters&() const { return reinterpret_cast<const Characters&>(m_text); }
    const char* c_str() const { return m_text; }
    bool Fits() const { return std::strlen(m_text) < width; }

  private:
    char m_text[width + 1];
};
