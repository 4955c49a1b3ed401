// Landed cost adds freight, duty and the like to the cost of the items that they were paid for.
#pragma once

#include "platform/choicebook/prefs.h"

struct CLandedCostLauncher {
    static bool IsLandedCostFeatureEnabled() {
        const PrefsTag* preferences = PrefGetPrefHandle();
        return preferences && preferences->GetLandedCostFeature();
    }
};
