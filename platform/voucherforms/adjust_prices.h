// The application's window in which the prices of many items of a type are changed at once.
#pragma once

#include <string>

#include "platform/commandhub/command.h"
#include "platform/entrymill/item_types.h"

inline void DoAdjustPrices(OvEnumerations::ItemTypeType type) {
    OVCommands.Execute("ovw:adjust_prices?ItemType=" + std::to_string(type)).LogFailure();
}
