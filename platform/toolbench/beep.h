// Sounds by which the application confirms something. Whoever can make one subscribes.
#pragma once

#include "platform/toolbench/notify.h"

enum BeepType : int { beepRecorded = 4 };

struct CNotifyBeep {
    BeepType m_type;
};

inline void OVBeep(BeepType type) { CNotify<CNotifyBeep>::NotifyAll({type}); }
