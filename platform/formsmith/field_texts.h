// The texts in which forms show values that aren't texts, and read them again. `format` holds the
// bits that FormWinSetObjFormat gave the field. FieldHint is the entry of the forms engine's texts
// that says what can be typed.
#pragma once

#include <string>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/tstring.h"

// The string list of what fields tell a person.
inline constexpr int fieldTexts = 3110;
inline constexpr short wholeNumberHint = 2;

// An empty text is the null date.
std::string WriteField(const DateType32& date, int format);
bool ReadField(const std::string& text, int format, DateType32& date);
inline short FieldHint(const DateType32&, int) { return 3; }

// An empty text is a blank amount. With these formats a number is no money.
inline constexpr int percentageFormat = 256, quantityFormat = 2048;
std::string WriteField(const BalType& amount, int format);
bool ReadField(const std::string& text, int format, BalType& amount);
inline short FieldHint(const BalType&, int) { return 4; }

// An empty text is the rate that isn't known.
std::string WriteField(float rate, int format);
bool ReadField(const std::string& text, int format, float& rate);
inline short FieldHint(float, int) { return 4; }

inline std::string WriteField(const Util::TString& text, int) { return text.c_str(); }
inline bool ReadField(const std::string& text, int, Util::TString& read) {
    read = text.c_str();
    return true;
}
inline short FieldHint(const Util::TString&, int) { return 0; }

inline std::string WriteField(const std::string& text, int) { return text; }
inline bool ReadField(const std::string& text, int, std::string& read) {
    read = text;
    return true;
}
inline short FieldHint(const std::string&, int) { return 0; }
