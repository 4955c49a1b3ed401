// The record of what users do that may keep others waiting.
#pragma once

#include <string>

#include "platform/basekit/ops.h"

class COVSwitchToSingleUserModeWnd {
  public:
    static void TrackMURealtedActivities(const std::string& activity, bool) {
        Util::Ops::MessageFunctor(Util::Ops::information, Util::Ops::featureEvent, activity);
    }
};
