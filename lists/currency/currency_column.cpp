/*
 * Hands out the amounts of a currency as fields, titles table columns with its code, and adds a
 * window's currency column once under a message that remembers it.
 */
#include "lists/currency/currency_column.h"

#include "lists/currency/el_ccurrency.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/formsmith/table.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_window.h"

void AppendAmount(const BalType& amount, const CCurrency& currency, long flags,
                  DictDefFormatType format, Bucket* bucket) {
    if (flags & dictRawAmount || format == formatRaw) {
        return bucket->AppendObject(OvEnumerations::FIELD_AMOUNT, &amount);
    }
    bucket->AppendText(currency.GetNumberFormat().GetText(amount));
}

void TitleWithCurrency(TeskTableTag& table, short column, const std::string& text,
                       const CCurrency& currency) {
    // An invalid currency and a valid one with an empty code both lead to the bare text.
    const std::string code = currency.IsValid() ? currency.GetCode() : "";
    TableSetColumnTitle(&table, column, (code.empty() ? text : text + " (" + code + ")").c_str());
}

void ShowCurrencyColumn(EdListWindow* window, short field, int wasAdded) {
    if (!UsesCurrencies() || OneTimeMessageAsked(wasAdded)) return;
    // Remembered at the first opening, so a column that the user removes isn't added again.
    SetOneTimeMessageAsked(wasAdded);
    PopupAddColumn(window, field);
}
