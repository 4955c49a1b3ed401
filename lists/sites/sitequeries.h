// Which sites and bins the transactions name.
#pragma once

#include <map>

class SiteQueries {
  public:
    SiteQueries() = delete;

    // Sets those to true that a transaction or a memorized one uses, and leaves the other entries
    // alone. After a failure the map is as it was.
    static bool GetUsedSitesList(std::map<int, bool>& sites);
};
