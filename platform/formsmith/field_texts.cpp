#include "platform/formsmith/field_texts.h"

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

std::string WriteField(float rate, int) { return WriteRate(rate); }

bool ReadField(const std::string& text, int, float& rate) { return ReadRate(text, rate); }
