#include "platform/formsmith/field_texts.h"

#include <charconv>
#include <cstdio>

std::string WriteField(const DateType32& date, int) {
    if (!date.IsSet()) return {};
    char text[16];
    std::snprintf(text, sizeof text, "%02d/%02d/%04d", date.month, date.day, date.year);
    return text;
}

bool ReadField(const std::string& text, int, DateType32& date) {
    date = {};
    if (text.empty()) return true;
    int month = 0, day = 0, year = 0, end = 0;
    const int read = std::sscanf(text.c_str(), "%2d/%2d/%4d%n", &month, &day, &year, &end);
    if (read != 3 || text[end] != 0 || month < 1 || month > 12 || day < 1 || day > 31) return false;
    date = {static_cast<std::uint8_t>(day), static_cast<std::uint8_t>(month),
            static_cast<std::uint16_t>(year)};
    return true;
}
