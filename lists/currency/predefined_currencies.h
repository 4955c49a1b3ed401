// The currencies that a company gets when it begins to work with several.
#pragma once

#include "platform/basekit/status.h"

// All of them or none. A currency whose code or name somebody has entered before stays as it is.
Util::Status AddPredefinedCurrencies();
