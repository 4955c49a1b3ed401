// The form in which a person chooses which of the due transactions are entered now.
#pragma once

#include <vector>

#include "platform/basekit/datetype32.h"
#include "platform/basekit/tstring.h"

// One occurrence of one transaction.
struct StandingOrderRow {
    Util::TString name, type, account, frequency, date, amount;
    std::int32_t checked = 1;
    std::int32_t record = 0;  // of the transaction, never of its group
    DateType32 due;
    int storeKey = 0;  // of one that was put off before
    bool isEntered = false;
};

// False when all are left for later.
bool ChooseStandingOrders(std::vector<StandingOrderRow>& rows);
