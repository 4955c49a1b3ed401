// Amounts as people read and type them. What a format writes, it reads back.
#pragma once

#include <cstddef>
#include <string>

#include "platform/basekit/baltype.h"
#include "platform/basekit/tstring.h"

// How the amounts of a currency look: 1,234.50 unless it is told otherwise, and with the
// currency's code as CAD 1,234.50 once several currencies are in use.
class CurrencyFormat {
  public:
    // Where the code stands, by the numbers of the Windows currency format.
    enum PositiveCurrencySymbolPosition { codeBlankAmount = 2 };
    enum NegativeCurrencySymbolPosition { codeBlankMinusAmount = 12 };

    void SetPositiveCurrencySymbolPosition(PositiveCurrencySymbolPosition position) {
        m_positive = position;
    }
    void SetNegativeCurrencySymbolPosition(NegativeCurrencySymbolPosition position) {
        m_negative = position;
    }
    void SetCurrencyCode(const Util::TString& code) { m_code = code.c_str(); }
    const std::string& GetCurrencyCode() const { return m_code; }
    void SetDecimalSeparator(const Util::TString& text) {
        m_decimalSeparator = text.IsEmpty() ? "." : text.c_str();
    }
    void SetDecimalDigits(int digits) { m_decimalDigits = digits; }
    void SetGroupingSeparator(const Util::TString& text) { m_groupingSeparator = text.c_str(); }
    // The sizes of the groups from the right, a digit each; the last one holds for all further
    // groups: "3" writes 12,345,678 and "32" writes 1,23,45,678. Empty for no groups.
    void SetGroupingPosition(const Util::TString& sizes) { m_groupSizes = sizes.c_str(); }
    void SetIsMultiCurrencyEnabled(bool enabled) { m_showsCode = enabled; }
    // For the owner's use: whether the format has been filled.
    void SetIsFormatDataIsCurrent(bool current) { m_isCurrent = current; }
    bool GetIsFormatDataIsCurrent() const { return m_isCurrent; }

    // Money is rounded to the format's decimals. Quantities and percentages show the decimals that
    // they have and no currency. A blank amount is an empty text, one that has overflowed is ####.
    std::string GetText(const BalType& amount) const;
    // Reads what a person typed into a field of that form: 0 for money, BalType::quantity or
    // BalType::percentage, which may end with a percent sign. The grouping can be left out. Beside
    // money may stand its currency, by its code or its sign. An empty text gives a blank amount.
    // False, and `amount` as it was, when the text isn't written in this format or has more digits
    // than the form can hold.
    bool ReadText(const char* text, std::uint8_t form, BalType& amount) const;
    // The same as programs write it, with all the digits that were typed: -1234.50. Empty when the
    // text isn't written in this format.
    std::string ReadNumber(std::string text, std::uint8_t form) const;

  private:
    int GetDecimals(std::uint8_t form) const;
    std::string Group(const std::string& digits, std::uint8_t form) const;

    PositiveCurrencySymbolPosition m_positive = codeBlankAmount;
    NegativeCurrencySymbolPosition m_negative = codeBlankMinusAmount;
    std::string m_code;
    std::string m_decimalSeparator = ".";
    int m_decimalDigits = 2;
    std::string m_groupingSeparator = ",";
    std::string m_groupSizes = "3";
    bool m_showsCode = false;
    bool m_isCurrent = false;
};

enum MoneyTextFlag : long {
    moneyForFiles = 0x10000,  // neither groups nor currency, whatever the format
};

// Null, and an empty buffer, when the text doesn't fit.
char* Money2StrWithCurrencyFormat_s(char* buffer, std::size_t size, const BalType& amount,
                                    long flags, const CurrencyFormat& format);
// For a buffer of at least this many characters.
inline constexpr std::size_t moneyTextSize = 100;
char* Money2StrWithCurrencyFormat(char* buffer, const BalType& amount, long flags,
                                  const CurrencyFormat& format);

// The same in the usual format.
std::string Money2Str(const BalType& amount, long flags = 0);
bool String2Bal(const char* text, std::uint8_t form, BalType& amount);
