// Switches by which a feature can be turned off without a new program. They stand among the
// application's settings, where "0" turns one off.
#pragma once

#include "platform/basekit/configuration.h"

class KillSwitchHelper {
  public:
    static KillSwitchHelper* getInstance() {
        static KillSwitchHelper instance;
        return &instance;
    }
    bool IsFeatureEnabled(const char* group, const char* key) const {
        return FileSystem::DCE::GetValue2(group, key) != "0";
    }
    // For a feature that is off until the settings turn it on.
    bool IsFeatureKeyExistAndEnabled(const char* group, const char* key) const {
        return !FileSystem::DCE::GetValue2(group, key).empty() && IsFeatureEnabled(group, key);
    }
};
