// Saving the rates of a currency. Whoever saves one outside the currency's edit form locks the
// currency first, saves one rate or more, and releases it.
#pragma once

#include "lists/currency/el_cexchange_rate_history.h"

unsigned char LockCurrencyForExchangeRate(CCurrency* currency);
void ReleaseCurrencyLockForExchangeRate(CCurrency* currency);
// Stores what the currency is worth from a date on, in place of what was stored for that date. A
// negative answer says why nothing was saved.
ResultCode SaveNewExchangeRateForCurrency(CCurrency* currency, DateType32 date,
                                          float newExchangeRate);

// Gives a rate, new or stored, its values and writes it. An inactive rate becomes active again. The
// caller holds the rate's lock. A negative answer says why it wasn't written, and so does the log.
ResultCode WriteExchangeRate(CExchangeRateHistory& record, int currency, DateType32 date,
                             float rate);
