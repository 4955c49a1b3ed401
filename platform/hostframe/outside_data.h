// Data that the application fetches from outside services. A library only says when it is needed.
#pragma once

#include "platform/toolbench/notify.h"

// A panel of recommended products is about to be opened.
struct CNotifyPelmarisDataWanted {};

inline void OCD_UpdatePelmaris() {
    CNotify<CNotifyPelmarisDataWanted>::NotifyAll(CNotifyPelmarisDataWanted());
}
