#include "lists/currency/currency_column.h"

#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/rollbook/list_window.h"

void ShowCurrencyColumn(EdListWindow* window, short field, int wasAdded) {
    if (!UsesCurrencies() || OneTimeMessageAsked(wasAdded)) return;
    SetOneTimeMessageAsked(wasAdded);
    PopupAddColumn(window, field);
}
