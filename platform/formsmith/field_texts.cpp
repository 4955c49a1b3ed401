#include "platform/formsmith/field_texts.h"

#include <charconv>
#include <cmath>

#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/exchange_rate.h"

std::string WriteField(const DateType32& date, int) { return DateToString(date); }

bool ReadField(const std::string& text, int, DateType32& date) {
    return StringToDate(text.c_str(), date);
}

std::string WriteField(const BalType& amount, int) { return Money2Str(amount); }

bool ReadField(const std::string& text, int format, BalType& amount) {
    std::uint8_t form = 0;
    if (format & quantityFormat) form = BalType::quantity;
    // A rate: an amount for each unit, perhaps with fractions of a cent, or a percentage.
    // A price is such an amount, but no percentage.
    constexpr int rateFormat = 16, priceFormat = 32;
    const bool isRate = format & rateFormat, hasFractions = format & (rateFormat | priceFormat);
    if (format & percentageFormat || (isRate && text.ends_with('%'))) form = BalType::percentage;
    return String2Bal(text.c_str(), form, amount) ||
           (hasFractions && form == 0 && String2Bal(text.c_str(), BalType::quantity, amount));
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
