// Texts that the company file keeps for each of its users, by name.
#pragma once

#include <string>

#include "platform/basekit/status.h"

namespace DBPreferences {
// Of the current user; empty when none was set.
Util::Status GetUserDBPreference(const char* name, std::string& value);
Util::Status SetUserDBPreference(const char* name, const std::string& value);
}  // namespace DBPreferences
