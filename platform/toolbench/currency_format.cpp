/*
 * Writes amounts as text and reads typed text back. GetText rounds the units, groups the digits
 * and puts the number and currency code into a pattern. ReadText has ReadNumber strip and check
 * the typed text, then turns the plain number into units. Both directions share Group and
 * GetDecimals, so a change to either alters what is written and what is accepted. The free
 * functions at the end add buffer handling or take the format of currency 0 from AmountFormats.
 */
#include "platform/toolbench/currency_format.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>

#include "platform/choicebook/current_prefs.h"
#include "platform/toolbench/amount_formats.h"

namespace {

// $ stands for the currency, # for the number. The tables are as long as their enumerations reach.
constexpr const char* positivePatterns[] = {"$#", "#$", "$ #", "# $"};
// A position in the format's enumerations is an index here: 12 picks "$ -#", which gives CAD
// -1,234.50, and 2 in the table above picks "$ #".
constexpr const char* negativePatterns[] = {"($#)", "-$#",  "$-#",   "$#-",  "(#$)", "-#$",
                                            "#-$",  "#$-",  "-# $",  "-$ #", "# $-", "$ #-",
                                            "$ -#", "#- $", "($ #)", "(# $)"};
// Units are hundred-thousandths, so 1.00 is 100000 units.
constexpr int unitDecimals = 5;
constexpr const char* digitCharacters = "0123456789";

// What people write in place of the code.
constexpr const char *dollar = "$", *euro = "\x80", *pound = "\xA3", *yen = "\xA5";
// The signs are single bytes of the Windows-1252 code page, as are the characters in AsTyped. Text
// in UTF-8 would not match them.
constexpr struct {
    std::string_view code;
    const char* sign;
} signs[] = {{"ARS", dollar}, {"AUD", dollar}, {"BBD", dollar}, {"BMD", dollar}, {"BND", dollar},
             {"BSD", dollar}, {"BZD", dollar}, {"CAD", dollar}, {"CLP", dollar}, {"COP", dollar},
             {"CUP", dollar}, {"DOP", dollar}, {"EUR", euro},   {"FJD", dollar}, {"GBP", pound},
             {"GYD", dollar}, {"HKD", dollar}, {"JMD", dollar}, {"JPY", yen},    {"KYD", dollar},
             {"LRD", dollar}, {"MXN", dollar}, {"NAD", dollar}, {"NZD", dollar}, {"SBD", dollar},
             {"SGD", dollar}, {"SRD", dollar}, {"TTD", dollar}, {"TWD", dollar}, {"USD", dollar},
             {"UYU", dollar}, {"XCD", dollar}};

// Word processors and spreadsheets put these in place of a blank, an apostrophe and a minus.
char AsTyped(char character) {
    constexpr char noBreakSpace = '\xA0', closingQuote = '\x92', dash = '\x96';
    return character == noBreakSpace   ? ' '
           : character == closingQuote ? '\''
           : character == dash         ? '-'
                                       : character;
}

bool IsMoney(std::uint8_t form) { return !(form & (BalType::quantity | BalType::percentage)); }

// Replaces the first `sought`; false when there is none.
bool Replace(std::string& text, const std::string& sought, const std::string& replacement) {
    // An empty text would be found at 0 each time, and the loop in ReadNumber that removes
    // grouping separators would not end for a format without one.
    const std::size_t at = sought.empty() ? std::string::npos : text.find(sought);
    if (at == std::string::npos) return false;
    text.replace(at, sought.size(), replacement);
    return true;
}

// Without a currency, any sign can be that of the books.
void RemoveCurrency(std::string& text, const std::string& code) {
    // The code is tried first and a sign only when the code isn't there. One of them is removed at
    // most, so $$5 keeps a sign and ReadNumber refuses it.
    if (Replace(text, code, "")) return;
    for (const auto& row : signs) {
        if ((code.empty() || row.code == code) && Replace(text, row.sign, "")) return;
    }
}

// For files a default format is used: a period, two decimals for money, and no code. Only its
// grouping has to be switched off.
std::string GetText(const BalType& amount, long flags, const CurrencyFormat& format) {
    if (!(flags & moneyForFiles)) return format.GetText(amount);
    CurrencyFormat plain;
    plain.SetGroupingPosition("");
    return plain.GetText(amount);
}

}  // namespace

// Set and cleared by the constructor and destructor of AmountFormats. While it is null, Of gives a
// default format.
const AmountFormats* AmountFormats::s_asked = nullptr;

CurrencyFormat AmountFormats::WithCode(int currency) {
    CurrencyFormat format = Of(currency);
    format.SetIsMultiCurrencyEnabled(UsesCurrencies());
    return format;
}

int CurrencyFormat::GetDecimals(std::uint8_t form) const {
    // The limits keep the step in GetText between 1 and 100000, whatever number of digits the
    // format was given.
    if (!IsMoney(form)) return unitDecimals;
    return std::clamp(m_decimalDigits, 0, unitDecimals);
}

// The digits before the decimal separator with their groups. There are none where they could be
// taken for decimals: 0,953 and 9,975% mean what they mean to people who write 1.234,50.
std::string CurrencyFormat::Group(const std::string& digits, std::uint8_t form) const {
    // With one separator for both uses, a group could not be told from decimals. Where the form
    // has no decimals, the same separator does no harm.
    const bool hasOneSeparator = GetDecimals(form) > 0 && m_groupingSeparator == m_decimalSeparator;
    if (hasOneSeparator || form & BalType::percentage || digits.starts_with('0')) return digits;
    std::string text = digits;
    std::size_t at = digits.size(), group = 0;
    // Works from the right, so an insertion doesn't move the places still to come. With sizes
    // "32", 1234567 becomes 1234,567 and then 12,34,567. It stops when a size reaches the digits
    // that are left, so no separator comes first, and a size of 0 ends the grouping.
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
    const bool isMoney = IsMoney(amount.flags);

    // Units per last written digit: 1000 for two decimals. Halves are rounded away from zero:
    // 1234.505 is 123450500 units, which gives 123451 and so 1,234.51. Working on the absolute
    // value treats negative amounts alike.
    std::int64_t step = 1;
    for (int i = decimals; i < unitDecimals; ++i) step *= 10;
    const std::int64_t units = amount.GetUnits();
    const std::int64_t rounded = (std::abs(units) + step / 2) / step;

    std::string digits = std::to_string(rounded);
    // Leaves at least one digit before the separator: 5 cents are "5", padded to "005" and split
    // into "0" and "05".
    if (digits.size() <= static_cast<std::size_t>(decimals))
        digits.insert(0, decimals + 1 - digits.size(), '0');
    std::string fraction = digits.substr(digits.size() - decimals);
    digits.resize(digits.size() - decimals);
    // For a fraction of zeros only, npos + 1 is 0 and all of it goes, so a quantity of 12 is
    // written without a separator.
    if (!isMoney) fraction.erase(fraction.find_last_not_of('0') + 1);

    std::string number = Group(digits, amount.flags);
    if (!fraction.empty()) number += m_decimalSeparator + fraction;
    if (amount.IsPercentage()) number += '%';

    std::string text =
        units < 0 && rounded != 0 ? negativePatterns[m_negative] : positivePatterns[m_positive];
    // Takes out the currency with one blank beside it, so that "$ -#" becomes "-#". The order
    // matters: the bare sign comes last, or the blank would stay.
    if (!isMoney || !m_showsCode || m_code.empty())
        Replace(text, "$ ", "") || Replace(text, " $", "") || Replace(text, "$", "");
    Replace(text, "#", number);
    Replace(text, "$", m_code);
    return text;
}

// Cuts the text into the number and what surrounds it, checks each by itself, and puts the number
// together again with a period. An empty result means refusal.
std::string CurrencyFormat::ReadNumber(std::string text, std::uint8_t form) const {
    std::ranges::transform(text, text.begin(), AsTyped);
    const bool hasDecimals = GetDecimals(form) > 0;
    // 12.- has no cents.
    const std::string noCents = m_decimalSeparator + '-';
    // The mark counts only behind the last digit. In a text without digits the left side is npos,
    // the largest value, so the loop doesn't start.
    while (hasDecimals && text.find_last_of(digitCharacters) < text.find(noCents) &&
           Replace(text, noCents, m_decimalSeparator)) {
    }
    const std::string numeric = digitCharacters + (hasDecimals ? m_decimalSeparator : "");
    // The decimal separator counts as part of the number, so .50 begins at its separator.
    const std::size_t first = text.find_first_of(numeric), last = text.find_last_of(numeric);
    if (first == std::string::npos) return {};

    // What stands around the number: at most its currency, a percent sign and a minus.
    std::string around = text.substr(0, first) + '#' + text.substr(last + 1);
    // Without blanks and currency, "CAD -5", "-$5" and "- 5" all come down to "-#", and "($5)" to
    // "(#)". Anything left over makes the text unreadable.
    std::erase(around, ' ');
    if (IsMoney(form)) RemoveCurrency(around, m_code);
    if (form & BalType::percentage) Replace(around, "%", "");
    const bool isNegative = around == "-#" || around == "#-" || around == "(#)";
    if (!isNegative && around != "#") return {};

    std::string whole = text.substr(first, last + 1 - first), fraction;
    const std::size_t separator = hasDecimals ? whole.find(m_decimalSeparator) : std::string::npos;
    // Splits at the first separator. A second one stays in the fraction and fails the test for
    // digits below.
    if (separator != std::string::npos) {
        fraction = whole.substr(separator + m_decimalSeparator.size());
        whole.resize(separator);
    }
    // Groups stand where they belong or not at all: 1,50 is not 150.
    std::string digits = whole;
    while (Replace(digits, m_groupingSeparator, "")) {
    }
    // Grouping the bare digits again must give what was typed: 1,234 passes, while 1,50 becomes
    // 150 and is refused.
    if (whole != digits && whole != Group(digits, form)) return {};
    const std::string all = digits + fraction;
    // A separator alone leaves no digits and is refused, but .50 becomes 0.50 and 5. becomes 5.
    if (all.empty() || all.find_first_not_of(digitCharacters) != std::string::npos) return {};
    return (isNegative ? "-" : "") + (digits.empty() ? "0" : digits) +
           (fraction.empty() ? "" : '.' + fraction);
}

bool CurrencyFormat::ReadText(const char* text, std::uint8_t form, BalType& amount) const {
    // True for an empty text as well, since there is no character to fail the test.
    if (std::ranges::all_of(std::string_view(text), [](char c) { return AsTyped(c) == ' '; })) {
        amount = {static_cast<std::uint8_t>(form | BalType::blank | BalType::neverSet), {}};
        return true;
    }
    std::string number = ReadNumber(text, form);
    if (number.empty()) return false;

    // Without a period this is the length of the number, which makes the fraction empty and lets
    // the replacement below append five zeros.
    const std::size_t point = std::min(number.find('.'), number.size());
    std::string fraction = number.substr(std::min(point + 1, number.size()));
    constexpr int cents = 2;
    // Even zeros: 12.500 may have been meant as thousands.
    if (IsMoney(form) && std::ssize(fraction) > std::max(GetDecimals(form), cents)) return false;
    // Zeros were counted above but don't count here. In a format with three decimals, money of
    // 1.250 is taken and 1.255 refused.
    fraction.erase(fraction.find_last_not_of('0') + 1);
    if (std::ssize(fraction) > (IsMoney(form) ? cents : unitDecimals)) return false;
    // Filling the fraction to five digits and dropping the period gives units: 12.5 becomes
    // 1250000.
    number.replace(point, std::string::npos,
                   fraction + std::string(unitDecimals - fraction.size(), '0'));
    std::int64_t units = 0;
    // ReadNumber left only digits and perhaps a minus, so what can fail here is a number too large
    // for 64 bits.
    if (std::from_chars(number.data(), number.data() + number.size(), units).ec != std::errc()) {
        return false;
    }
    const BalType read = BalType::FromUnits(units, form);
    // Checked before the assignment, so that a refused amount leaves the caller's value as it was.
    if (!ValidateAmount(read)) return false;
    amount = read;
    return true;
}

char* Money2StrWithCurrencyFormat_s(char* buffer, std::size_t size, const BalType& amount,
                                    long flags, const CurrencyFormat& format) {
    if (!buffer || size == 0) return nullptr;
    const std::string text = GetText(amount, flags, format);
    // Less than, not equal, because the terminating zero needs a place too.
    const bool fits = text.size() < size;
    std::strcpy(buffer, fits ? text.c_str() : "");
    return fits ? buffer : nullptr;
}

char* Money2StrWithCurrencyFormat(char* buffer, const BalType& amount, long flags,
                                  const CurrencyFormat& format) {
    // The size is assumed, not known: a shorter buffer could be overrun.
    return Money2StrWithCurrencyFormat_s(buffer, moneyTextSize, amount, flags, format);
}

std::string Money2Str(const BalType& amount, long flags) {
    return GetText(amount, flags, AmountFormats::Of(0));
}

bool String2Bal(const char* text, std::uint8_t form, BalType& amount) {
    return AmountFormats::Of(0).ReadText(text, form, amount);
}
