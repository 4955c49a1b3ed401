// The company's preferences as a person reads and types them.
#pragma once

#include "host/session.h"

// Without an argument shows all, with a name that one, and with a value after it sets it.
bool Prefer(Session& session, const std::string& argument);
Offers OfferPreferences(Session& session, const std::string& typed);
