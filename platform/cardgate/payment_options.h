// The ways in which customers may pay online are kept by the service that takes the payments. It
// subscribes to this to bring those of the memorized transactions up to date.
#pragma once

#include "platform/toolbench/notify.h"

struct CNotifyUpdateMemorizedPaymentOptions {};

inline void UpdatePaymentOptionsForMemorizedTransactions() {
    CNotify<CNotifyUpdateMemorizedPaymentOptions>::NotifyAll({});
}
