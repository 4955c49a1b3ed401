// The window in which people set the preferences belongs to the application.
#pragma once

#include <string>

#include "platform/commandhub/command.h"

inline void PrefEdit(int page) {
    OVCommands.Execute("ovw:preferences?tab=" + std::to_string(page)).LogFailure();
}
