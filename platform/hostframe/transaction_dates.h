// What the application remembers about the dates of the transactions that a person enters.
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/toolbench/notify.h"

// The date of the last one, with which the next form starts.
inline DateType32 newTransDate;
inline DateType32 OVGetNewTransDate() { return newTransDate; }
inline void OVSetNewTransDate(DateType32 date) { newTransDate = date; }

// What was entered by itself is done: from now on the forms warn of dates long past again.
struct CNotifyPastTransactionAlert {};
inline void SetPastTransactionAlertValue() { CNotify<CNotifyPastTransactionAlert>::NotifyAll({}); }
