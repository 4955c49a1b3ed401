/*
 * Strips tax numbers of their dashes and blanks once, on construction, and checks and formats only
 * what is left. Thus "123-45-6789" and "123456789" are the same number to every method here.
 */
#include "platform/toolbench/tax_numbers.h"

#include <algorithm>
#include <cctype>

namespace {

// Taking an unsigned char keeps bytes above 127 from reaching the C function as negative numbers,
// for which it is undefined.
bool IsDigit(unsigned char c) { return std::isdigit(c); }
bool IsLetterOrDigit(unsigned char c) { return std::isalnum(c); }

}  // namespace

TaxNumber::TaxNumber(const char* text) : m_number(text) {
    std::erase_if(m_number, [](char c) { return c == '-' || c == ' '; });
}

bool TaxNumber::IsNineDigits() const {
    return m_number.size() == 9 && std::ranges::all_of(m_number, IsDigit);
}

ResultCode SSNType::BizLogicVerify() const {
    // Nine zeros must be let through before the area check, which would refuse them for their
    // leading "000".
    if (m_number.empty() || IsAppliedFor()) return Result::ok;
    if (!IsNineDigits()) return TaxNumberResult::ssnDigits;
    if (m_number.starts_with("000") || m_number.starts_with("666")) return TaxNumberResult::ssnArea;
    // Refuses 123-00-6789 for its middle part and 123-45-0000 for its last.
    return m_number.substr(3, 2) == "00" || m_number.ends_with("0000") ? TaxNumberResult::ssnZeros
                                                                       : Result::ok;
}

std::string SSNType::Format() const {
    if (!IsNineDigits()) return m_number;
    return m_number.substr(0, 3) + "-" + m_number.substr(3, 2) + "-" + m_number.substr(5);
}

bool BusinessNumberType::Verify(short, bool mayBeEmpty) const {
    if (m_number.empty()) return mayBeEmpty;
    return std::ranges::all_of(m_number, IsLetterOrDigit) && std::ranges::any_of(m_number, IsDigit);
}

std::string BusinessNumberType::Format(short) const {
    std::string text = m_number;
    for (char& letter : text) {
        // Changes only a to z, whatever the locale.
        if (letter >= 'a' && letter <= 'z') letter += 'A' - 'a';
    }
    return text;
}
