// What the engine finds in the list of exchange rates by itself, so that a rate costs the same
// however many there are.
#pragma once

#include <vector>

#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/filewarden/company_file.h"

// The record of the currency's latest rate on or before the date; 0 when there is none. Rates that
// are inactive or marked for deletion don't count.
Util::Status LoadLatestExchangeRateByCurrencyAndDate(int& recNum, int currencyId, DateType32 date,
                                                     DBMgr::DMTransaction* transaction = nullptr);

// All rates of a currency, the newest first.
Util::Status LoadExchangeRatesOfCurrency(std::vector<int>& recNums, int currencyId,
                                         bool withHidden);
