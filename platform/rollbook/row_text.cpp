/*
 * Keeps a row's text in a zero-filled buffer as wide as its field, cut to width - 1 bytes.
 */
#include "platform/rollbook/row_text.h"

#include <cstring>

constinit const char emptyRowText[longestRowText] = {};

void ElCopyStrToVariableCacheBuf(char*& place, const char* text, std::size_t width) {
    if (!place && !*text) return;
    if (!place) place = new char[width];
    const std::size_t length = strnlen(text, width - 1);
    std::memmove(place, text, length);
    std::memset(place + length, 0, width - length);
}
