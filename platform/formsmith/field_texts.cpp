#include "platform/formsmith/field_texts.h"

#include <charconv>
#include <cmath>
#include <cstdio>

#include "platform/toolbench/exchange_rate.h"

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

std::string WriteField(float rate, int) {
    if (IsNoRate(rate)) return {};
    char text[64];
    return {text, std::to_chars(text, text + sizeof text, rate, std::chars_format::fixed).ptr};
}

bool ReadField(const std::string& text, int, float& rate) {
    rate = noRate;
    if (text.empty()) return true;
    const char* end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, rate, std::chars_format::fixed);
    return read.ec == std::errc() && read.ptr == end && std::isfinite(rate);
}
