// The payment methods that every company starts with.
#pragma once

#include "platform/basekit/status.h"

// Adds them to a company file whose list has never held any: all of them or, on failure, none.
Util::Status AddDefPayMethIfNec();
