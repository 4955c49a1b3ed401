/*
 * Keeps the names of the access points that are turned on in one set for the whole process; a name
 * that was never enabled counts as off.
 */
#include "platform/wayfinder/access_points.h"

#include <set>
#include <string>

namespace DM::Wayfinder {
namespace {

std::set<std::string, std::less<>>& Enabled() {
    static std::set<std::string, std::less<>> names;
    return names;
}

}  // namespace

bool IsFeatureAccessPointEnabled(std::string_view name) { return Enabled().contains(name); }

void EnableFeatureAccessPoint(std::string_view name, bool on) {
    Enabled().erase(std::string(name));
    if (on) Enabled().emplace(name);
}

}  // namespace DM::Wayfinder
