// Features that need something outside this program, such as a service, have an access point by
// which they are turned on. Until then their commands can't be chosen.
#pragma once

#include <string_view>

namespace DM::Wayfinder {

bool IsFeatureAccessPointEnabled(std::string_view name);
void EnableFeatureAccessPoint(std::string_view name, bool on);

}  // namespace DM::Wayfinder
