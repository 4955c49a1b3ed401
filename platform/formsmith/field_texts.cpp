#include "platform/formsmith/field_texts.h"

#include <charconv>
#include <cmath>

#include "platform/formsmith/amount_field.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/exchange_rate.h"

std::string WriteField(const DateType32& date, int) { return DateToString(date); }

bool ReadField(const std::string& text, int, DateType32& date) {
    return StringToDate(text.c_str(), date);
}

std::string WriteField(const BalType& amount, int) { return Money2Str(amount); }

bool ReadField(const std::string& text, int format, BalType& amount) {
    return ReadAmount(text, format, AmountFormats::Of(0), amount);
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
