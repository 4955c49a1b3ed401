// The values of preferences as the texts that the file holds.
#pragma once

#include <charconv>
#include <optional>
#include <string>
#include <string_view>

#include "platform/basekit/datetype32.h"
#include "platform/toolbench/currency_format.h"

namespace StoredText {

// Empty text is 0, but the whole text must be a number that fits: "12x", " 12" and "99999999999"
// give nothing.
inline std::optional<int> ReadNumber(std::string_view text) {
    int number = 0;
    if (text.empty()) return number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

// Always with a decimal point, however the company writes its money.
inline std::optional<BalType> ReadAmount(std::string_view text) {
    BalType amount;
    if (text.empty()) return amount;
    const std::uint8_t form = text.ends_with('%') ? BalType::percentage : BalType::quantity;
    // The copy supplies the terminating null, which a string_view needn't have.
    if (!CurrencyFormat().ReadText(std::string(text).c_str(), form, amount)) return std::nullopt;
    // Whole cents are money.
    const BalType money = BalType::FromUnits(amount.GetUnits(), 0);
    // A percentage keeps its form even when it is whole.
    return form == BalType::quantity && money == amount ? money : amount;
}
// A blank amount becomes the empty text, which ReadAmount accepts.
inline std::string Write(const BalType& amount) {
    char text[moneyTextSize] = "";
    if (!amount.IsBlank())
        Money2StrWithCurrencyFormat(text, amount, moneyForFiles, CurrencyFormat());
    return text;
}

constexpr int lastDate = 9999'12'31;
// Takes the decimal digits apart as year, month, day: 20071204 gives day 4, month 12, year 2007. 0
// gives zero for all three. The calendar isn't checked here.
inline DateType32 ToDate(int digits) {
    return {static_cast<std::uint8_t>(digits % 100), static_cast<std::uint8_t>(digits / 100 % 100),
            static_cast<std::uint16_t>(digits / 10000)};
}
inline std::string Write(DateType32 date) {
    return std::to_string(date.year * 10000 + date.month * 100 + date.day);
}

}  // namespace StoredText
