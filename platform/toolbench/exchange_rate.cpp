#include "platform/toolbench/exchange_rate.h"

#include <charconv>

#include "platform/toolbench/amount_formats.h"

namespace {

constexpr std::uint8_t form = BalType::quantity;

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
    const std::string plain(text, end.ptr);
    const std::size_t point = plain.find('.');
    const CurrencyFormat format = AmountFormats::Of(0);
    BalType whole;
    if (!CurrencyFormat().ReadText(plain.substr(0, point).c_str(), form, whole)) return plain;
    const std::string written = format.GetText(whole);
    return point == plain.npos ? written : written + GetSeparator(format) + plain.substr(point + 1);
}

}  // namespace

std::string RateToString(float rate) { return Write(rate, 6); }

std::string WriteRate(float rate) { return Write(rate); }

bool ReadRate(const std::string& text, float& rate) {
    rate = noRate;
    if (text.empty()) return true;
    const std::string number = AmountFormats::Of(0).ReadNumber(text, form);
    const char* end = number.data() + number.size();
    return std::from_chars(number.data(), end, rate, std::chars_format::fixed).ec == std::errc();
}
