// A value whose type only its owner knows: what context keys answer.
#pragma once

#include <string>
#include <variant>

namespace Util {

class Variant {
  public:
    Variant() = default;
    Variant(int value) : m_value(value) {}
    Variant(bool value) : m_value(value) {}

    std::string GetString() const {
        if (const bool* flag = std::get_if<bool>(&m_value)) return *flag ? "true" : "false";
        if (const int* number = std::get_if<int>(&m_value)) return std::to_string(*number);
        return {};
    }
    bool operator==(const Variant&) const = default;

  private:
    std::variant<std::monostate, int, bool> m_value;
};

}  // namespace Util
