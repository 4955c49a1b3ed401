// What a strip of tabs tells the procedure of its form, whichever procedure the strip has itself.
#pragma once

#include "platform/formsmith/form.h"

// The tab that is the event's object has come to the front.
inline constexpr FormEventType formTabShown{145};
