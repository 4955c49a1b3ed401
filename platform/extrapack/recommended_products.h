// The panel in which another maker's module recommends products that are like an item. It is there
// where that module lies beside the program, unless the application's settings turn it off.
#pragma once

#include "platform/toolbench/kill_switch.h"
#include "platform/windows/libraries.h"

inline constexpr char pelmarisModule[] = "PelmarisPanel.dll";

inline bool IsPelmarisEnabled() {
    return LibraryExists(pelmarisModule) &&
           KillSwitchHelper::getInstance()->IsFeatureEnabled("Pelmaris", "enablePanel");
}
