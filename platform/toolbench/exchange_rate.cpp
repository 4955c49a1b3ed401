#include "platform/toolbench/exchange_rate.h"

#include <charconv>

#include "platform/toolbench/amount_formats.h"

namespace {

constexpr std::uint8_t form = BalType::quantity;

// Like percentages, rates have no groups, which could be taken for decimals.
CurrencyFormat FormatOfRates() {
    CurrencyFormat format = AmountFormats::Of(0);
    format.SetGroupingPosition("");
    return format;
}

// Between the whole units and the rest, which can be longer than that of an amount.
std::string GetSeparator(const CurrencyFormat& format) {
    const std::string half = format.GetText(BalType::FromUnits(BalType::unitsPerWhole / 2, form));
    return half.substr(1, half.size() - 2);  // of 0.5
}

template <class... Decimals>
std::string Write(float rate, Decimals... decimals) {
    if (IsNoRate(rate)) return {};
    char text[64];
    const std::to_chars_result end =
        std::to_chars(text, text + sizeof text, rate, std::chars_format::fixed, decimals...);
    std::string written(text, end.ptr);
    const std::size_t point = written.find('.');
    if (point != written.npos) written.replace(point, 1, GetSeparator(FormatOfRates()));
    return written;
}

}  // namespace

std::string RateToString(float rate) { return Write(rate, 6); }

std::string WriteRate(float rate) { return Write(rate); }

bool ReadRate(const std::string& text, float& rate) {
    rate = noRate;
    if (text.empty()) return true;
    const std::string number = FormatOfRates().ReadNumber(text, form);
    const char* end = number.data() + number.size();
    return std::from_chars(number.data(), end, rate, std::chars_format::fixed).ec == std::errc();
}
