// The vendors from whom an item can be had beside its preferred one. The application keeps them;
// they follow here when a vendor is merged or an item is gone.
#pragma once

#include <vector>

#include "platform/basekit/status.h"

namespace AlternateVendors {

Util::Status Add(int item, int vendor);
// The record numbers of the items that have the vendor.
Util::Status IfAlternateVendor(int vendor, std::vector<int>& items);

}  // namespace AlternateVendors
