// A payroll service that pays the company's liabilities itself wants no memorized checks for them.
#pragma once

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/toolbench/approve.h"

// Such a service refuses this.
struct ApproveMemorizedLiabilityCheck {};

inline bool PSRestrictUseMemorizedLiabCheck() {
    const ApproveMemorizedLiabilityCheck asked;
    return Approve<ApproveMemorizedLiabilityCheck>::ApproveAll(&asked).Failed();
}

inline void PSMemLiabCheckUseWarn(const char* name) {
    constexpr int paidByService = 2924;
    OVWarnMsgO(Text(Strings::furtherRefusals, paidByService, name).c_str());
}
