// Texts that a row of the list cache keeps outside itself, because most of them are empty or much
// shorter than their field. The layout table tells them by the type of their member. A text
// has its full width behind it, so that it can be read like the array in the record.
#pragma once

#include <cstddef>

inline constexpr std::size_t longestRowText = 4096;
extern const char emptyRowText[longestRowText];

// Puts the text into `place`, which gets room of its own when the first text comes.
void ElCopyStrToVariableCacheBuf(char*& place, const char* text, std::size_t width);
inline const char* ElGetVariableCacheRef(const char* place) { return place ? place : emptyRowText; }

// The member of a row. The list cache frees its texts with the row.
template <std::size_t width>
class RowText {
  public:
    operator const char*() const { return ElGetVariableCacheRef(m_place); }
    void Set(const char* text) { ElCopyStrToVariableCacheBuf(m_place, text, width); }

  private:
    char* m_place;
};
static_assert(sizeof(RowText<1>) == sizeof(void*));

template <class Member>
inline constexpr bool isRowText = false;
template <std::size_t width>
inline constexpr bool isRowText<RowText<width>> = true;
