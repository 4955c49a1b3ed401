// Sounds by which the application confirms or refuses something. Whoever can make one subscribes.
#pragma once

#include "platform/toolbench/notify.h"

enum BeepType : int { beepRefused = 0, beepAccepted = 2, beepRecorded = 4 };

struct CNotifyBeep {
    BeepType m_type;
};

inline void OVBeep(BeepType type) { CNotify<CNotifyBeep>::NotifyAll({type}); }
