// What is measured of the cache of quantities by site: that making it costs little more than its
// one query, and a look-up far less than any query.
#pragma once

#include <string>

void MeasureItemSites(const std::string& folder);
