// Values that the application's libraries leave for each other while a company file is open, by
// their names.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

class CGlobalValueCache {
  public:
    using Value = std::variant<std::string, std::int32_t, std::uint16_t>;

    // Null while no company file is open.
    static CGlobalValueCache* GetCache();

    void Set(const std::string& key, const Value& value) { m_values[key] = value; }
    // As a number, whatever type it has; 0 when there is none.
    std::int32_t GetNumber(const std::string& key) const;
    std::string GetText(const std::string& key) const;

  private:
    friend struct ForgetGlobalValues;
    std::map<std::string, Value> m_values;
};
