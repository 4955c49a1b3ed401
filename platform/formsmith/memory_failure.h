// What a person is told when the program can go on without something that there was no memory for.
#pragma once

#include "platform/basekit/ops.h"
#include "platform/formsmith/messages.h"

inline void MemFailContinue() {
    Util::Ops::Log(Util::Ops::error, "Out of memory.");
    OVWarnMsgO("There isn't enough memory for this. Close some windows and try again.");
}
