// What items have cost with freight and duty, as the forms that share those out have last found. It
// is forgotten when the company file is closed.
#pragma once

#include <map>

#include "platform/basekit/baltype.h"

class LandedCostInfoMgr {
  public:
    static LandedCostInfoMgr& GetInstance();

    // Blank for an item that has none yet.
    BalType GetRecentLandedCostForItem(int item) const {
        const auto found = m_costs.find(item);
        return found == m_costs.end() ? BalType() : found->second;
    }
    void SetRecentLandedCostForItem(int item, const BalType& cost) { m_costs[item] = cost; }

  private:
    std::map<int, BalType> m_costs;
};
