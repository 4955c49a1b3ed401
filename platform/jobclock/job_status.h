// How far a job has come.
#pragma once

#include "platform/formsmith/pick_list.h"
#include "platform/frontdesk/main_window.h"

inline std::unique_ptr<PickListTag> JobStatusGetPickList() {
    constexpr short jobStatuses = 1555;
    return PickListLoadResource(GetOVWinInstance(), jobStatuses);
}
