#include "platform/toolbench/currency_format.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>

#include "platform/toolbench/amount_formats.h"

namespace {

// $ stands for the currency, # for the number. The tables are as long as their enumerations reach.
constexpr const char* positivePatterns[] = {"$#", "#$", "$ #", "# $"};
constexpr const char* negativePatterns[] = {"($#)", "-$#",  "$-#",   "$#-",  "(#$)", "-#$",
                                            "#-$",  "#$-",  "-# $",  "-$ #", "# $-", "$ #-",
                                            "$ -#", "#- $", "($ #)", "(# $)"};
constexpr int unitDecimals = 5;
constexpr const char* digitCharacters = "0123456789";

// Replaces the first `sought`; false when there is none.
bool Replace(std::string& text, const std::string& sought, const std::string& replacement) {
    const std::size_t at = sought.empty() ? std::string::npos : text.find(sought);
    if (at == std::string::npos) return false;
    text.replace(at, sought.size(), replacement);
    return true;
}

std::string GetText(const BalType& amount, long flags, const CurrencyFormat& format) {
    if (!(flags & moneyForFiles)) return format.GetText(amount);
    CurrencyFormat plain;
    plain.SetGroupingPosition("");
    return plain.GetText(amount);
}

}  // namespace

const AmountFormats* AmountFormats::s_asked = nullptr;

int CurrencyFormat::GetDecimals(std::uint8_t form) const {
    if (form & (BalType::quantity | BalType::percentage)) return unitDecimals;
    return std::clamp(m_decimalDigits, 0, unitDecimals);
}

// The digits before the decimal separator with their groups. There are none where they could be
// taken for decimals.
std::string CurrencyFormat::Group(const std::string& digits, int decimals) const {
    if (decimals > 0 && m_groupingSeparator == m_decimalSeparator) return digits;
    std::string text = digits;
    std::size_t at = digits.size(), group = 0;
    while (group < m_groupSizes.size()) {
        const std::size_t size = std::max(m_groupSizes[group] - '0', 0);
        if (size == 0 || size >= at) break;
        text.insert(at -= size, m_groupingSeparator);
        if (group + 1 < m_groupSizes.size()) ++group;
    }
    return text;
}

std::string CurrencyFormat::GetText(const BalType& amount) const {
    if (!ValidateAmount(amount)) return "####";
    if (amount.IsBlank()) return {};
    const int decimals = GetDecimals(amount.flags);
    const bool isMoney = !(amount.flags & (BalType::quantity | BalType::percentage));

    std::int64_t step = 1;
    for (int i = decimals; i < unitDecimals; ++i) step *= 10;
    const std::int64_t units = amount.GetUnits();
    const std::int64_t rounded = (std::abs(units) + step / 2) / step;

    std::string digits = std::to_string(rounded);
    if (digits.size() <= static_cast<std::size_t>(decimals))
        digits.insert(0, decimals + 1 - digits.size(), '0');
    std::string fraction = digits.substr(digits.size() - decimals);
    digits.resize(digits.size() - decimals);
    if (!isMoney) fraction.erase(fraction.find_last_not_of('0') + 1);

    std::string number = Group(digits, decimals);
    if (!fraction.empty()) number += m_decimalSeparator + fraction;
    if (amount.IsPercentage()) number += '%';

    std::string text =
        units < 0 && rounded != 0 ? negativePatterns[m_negative] : positivePatterns[m_positive];
    if (!isMoney || !m_showsCode || m_code.empty())
        Replace(text, "$ ", "") || Replace(text, " $", "") || Replace(text, "$", "");
    Replace(text, "#", number);
    Replace(text, "$", m_code);
    return text;
}

bool CurrencyFormat::ReadText(const char* typed, std::uint8_t form, BalType& amount) const {
    std::string text = typed;
    constexpr char noBreakSpace = '\xA0';
    std::ranges::replace(text, noBreakSpace, ' ');
    if (text.find_first_not_of(' ') == std::string::npos) {
        amount = {static_cast<std::uint8_t>(form | BalType::blank | BalType::neverSet), {}};
        return true;
    }

    // What stands around the number: at most the currency, a percent sign and a minus.
    if (m_showsCode) Replace(text, m_code, "");
    const bool isMoney = !(form & (BalType::quantity | BalType::percentage));
    // In another currency the sign would be a mistake.
    if (isMoney && (m_code.empty() || m_code == "USD")) Replace(text, "$", "");
    const int decimals = GetDecimals(form);
    // 12.- has no cents.
    const std::string noCents = m_decimalSeparator + '-';
    while (decimals > 0 && text.find_last_of(digitCharacters) < text.find(noCents) &&
           Replace(text, noCents, m_decimalSeparator)) {
    }
    const std::string numeric = digitCharacters + (decimals > 0 ? m_decimalSeparator : "");
    const std::size_t first = text.find_first_of(numeric), last = text.find_last_of(numeric);
    if (first == std::string::npos) return false;
    std::string around = text.substr(0, first) + text.substr(last + 1);
    std::erase(around, ' ');
    if (form & BalType::percentage) Replace(around, "%", "");
    const bool negative = around == "-" || around == "()";
    if (!negative && !around.empty()) return false;

    std::string whole = text.substr(first, last + 1 - first), fraction;
    const std::size_t separator = decimals > 0 ? whole.find(m_decimalSeparator) : std::string::npos;
    if (separator != std::string::npos) {
        fraction = whole.substr(separator + m_decimalSeparator.size());
        whole.resize(separator);
    }
    // Groups stand where they belong or not at all: 1,50 is not 150.
    std::string digits = whole;
    while (Replace(digits, m_groupingSeparator, "")) {
    }
    if (whole != digits && whole != Group(digits, decimals)) return false;
    if (digits.empty() && fraction.empty()) return false;

    fraction.erase(fraction.find_last_not_of('0') + 1);
    if (fraction.size() > (isMoney ? 2u : unitDecimals)) return false;
    digits += fraction + std::string(unitDecimals - fraction.size(), '0');
    std::int64_t units = 0;
    const char* end = digits.data() + digits.size();
    if (digits.find_first_not_of(digitCharacters) != std::string::npos) return false;
    if (std::from_chars(digits.data(), end, units).ec != std::errc()) return false;
    const BalType read = BalType::FromUnits(negative ? -units : units, form);
    if (!ValidateAmount(read)) return false;
    amount = read;
    return true;
}

char* Money2StrWithCurrencyFormat_s(char* buffer, std::size_t size, const BalType& amount,
                                    long flags, const CurrencyFormat& format) {
    if (!buffer || size == 0) return nullptr;
    const std::string text = GetText(amount, flags, format);
    const bool fits = text.size() < size;
    std::strcpy(buffer, fits ? text.c_str() : "");
    return fits ? buffer : nullptr;
}

char* Money2StrWithCurrencyFormat(char* buffer, const BalType& amount, long flags,
                                  const CurrencyFormat& format) {
    return Money2StrWithCurrencyFormat_s(buffer, moneyTextSize, amount, flags, format);
}

std::string Money2Str(const BalType& amount, long flags) {
    return GetText(amount, flags, AmountFormats::Of(0));
}

bool String2Bal(const char* text, std::uint8_t form, BalType& amount) {
    return AmountFormats::Of(0).ReadText(text, form, amount);
}
