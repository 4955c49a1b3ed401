/*
 * Turns the texts of a query's answer into amounts and dates; a text that can't be read gives a
 * blank amount or the null date instead of an error.
 */
#include "platform/toolbench/query_values.h"

#include <cstdio>

#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"

BalType DMBalType(const std::string& text, std::uint8_t form) {
    // Unlike people, a query may write 12.50000.
    constexpr int mostDecimals = 5;
    CurrencyFormat format;
    format.SetDecimalDigits(mostDecimals);
    BalType amount;
    return format.ReadText(text.c_str(), form, amount) ? amount : BalType();
}

BalType DMBalType(const std::string& money, const std::string& percentage,
                  const std::string& quantity) {
    // A money text that isn't empty but can't be read gives a blank amount; the percentage isn't
    // tried then.
    if (!money.empty()) return DMBalType(money);
    if (!percentage.empty()) return DMBalType(percentage, BalType::percentage | BalType::quantity);
    return quantity.empty() ? BalType() : DMBalType(quantity, BalType::quantity);
}

DateType32 DMDateType(const std::string& text) {
    DateType32 date;
    // "2024-05-31 10:15" gives May 31, too, as the scan stops behind the day.
    std::sscanf(text.c_str(), "%4hu-%2hhu-%2hhu", &date.year, &date.month, &date.day);
    return LegalDate(date) ? date : NullDate;
}
