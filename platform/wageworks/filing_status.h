// The words for how an employee files taxes.
#pragma once

#include <string>

#include "platform/toolbench/states.h"
#include "platform/wagedepot/module.h"

inline std::string GetFederalFilingStatus(int status) {
    constexpr int statuses = 1604;
    char text[256];
    GetIndPkidStringC(GetOVPInstance(), statuses, status, text);
    return text;
}

// The states of our tax tables have the federal statuses. Empty without a state.
inline std::string OVPGetSWFillingStatus(OvEnumerations::StateType state, int status) {
    return state == OvEnumerations::STATE_NONE ? "" : GetFederalFilingStatus(status);
}
