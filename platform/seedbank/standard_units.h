// The units of measure that everybody knows, by what they measure. They are content of the engine,
// in standard_units.toml, and are there once "UOMConversions" has been loaded.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/status.h"

namespace Seedbank {

class ISeedbankEngine {
  public:
    // Makes a set of content available. Fails for one that the engine doesn't have.
    Util::Status Load(std::string_view content);
};
ISeedbankEngine* GetISeedbankEngine();

class Unit {
  public:
    const char* GetName() const { return m_name.c_str(); }
    const char* GetAbbreviation() const { return m_abbreviation.c_str(); }
    // Its size in a reference unit that all units of its type share.
    double GetRatio() const { return m_ratio; }
    bool GetUseAsBase() const { return m_isBase; }

  private:
    friend class ISeedbankEngine;

    std::string m_name, m_abbreviation;
    double m_ratio = 1;
    bool m_isBase = false;
};

class UOMType {
  public:
    // "Count", "Length", "Weight", "Volume", "Area" or "Time". Null for any other.
    static const UOMType* FindByID(std::string_view id);
    // All of them, or only those that serve as base units; always in the same order.
    std::vector<Unit> GetUnits(bool onlyBases) const;

  private:
    friend class ISeedbankEngine;

    std::vector<Unit> m_units;
};

}  // namespace Seedbank
