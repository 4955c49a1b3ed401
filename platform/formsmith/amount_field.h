// A field for an amount that is written and typed in the format of a currency.
#pragma once

#include "platform/formsmith/form_binding.h"
#include "platform/toolbench/currency_format.h"

// What a person typed into a field with this `format` (FormWinSetObjFormat). A rate is an amount
// for each unit, perhaps with fractions of a cent, or a percentage.
inline constexpr int rateFormat = 16;
bool ReadAmount(const std::string& text, int format, const CurrencyFormat& currency,
                BalType& amount);

// The variable outlives the form.
FormBinding BindAmount(int object, BalType* amount, const CurrencyFormat& format);

// Makes a bound amount one that is only shown, in the format that holds whenever it is shown.
FormBinding ShowInCurrency(FormBinding amount, std::function<CurrencyFormat()> getFormat);
// The same for one that a person can change. With `negatedFormat` (FormWinSetObjFormat) it is shown
// and typed with the opposite sign.
FormBinding EnterInCurrency(FormBinding amount, std::function<CurrencyFormat()> getFormat);
inline constexpr int negatedFormat = 4;
