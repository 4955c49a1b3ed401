// What windows of lists show when the company uses several currencies.
#pragma once

#include "frame/element_reference.h"
#include "platform/rollbook/dictionary.h"

DECLARE_ELEMENT_CLASS(CCurrency);
class EdListWindow;
class TeskTableTag;

// An amount of the currency, as a field dictionary hands it out: as itself, or written in its
// format.
void AppendAmount(const BalType& amount, const CCurrency& currency, long flags,
                  DictDefFormatType format, Bucket* bucket);

// Titles a column of a form's table as "Cost (USD)"; without a currency with the text alone.
void TitleWithCurrency(TeskTableTag& table, short column, const std::string& text,
                       const CCurrency& currency);

// For a window that opens. It adds the column once for each user, who may take it away for good;
// `wasAdded` is the message that remembers that.
void ShowCurrencyColumn(EdListWindow* window, short field, int wasAdded);
