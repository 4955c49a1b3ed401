// Util::Status: the result object of data-manager, query, approval and engine calls. A negative
// code is a failure; named long attributes carry what a caller needs besides the text.
//
// No status may be dropped. It is passed on, or shown to a person, or at least logged.
#pragma once

#include <map>
#include <string>
#include <utility>

namespace Util {

class [[nodiscard]] Status {
  public:
    Status() = default;
    Status(int code, std::string message) : m_code(code), m_message(std::move(message)) {}

    bool Succeeded() const { return m_code >= 0; }
    bool Failed() const { return m_code < 0; }
    int GetCode() const { return m_code; }
    const std::string& GetMessage() const { return m_message; }
    // For a failure that harms no books and of which nobody can be told.
    void LogFailure() const;

    void SetLongAttribute(const std::string& name, long value) { m_attributes[name] = value; }
    // False, and `value` as it was, when there is no attribute of that name.
    bool GetLongAttribute(const std::string& name, long& value) const {
        auto found = m_attributes.find(name);
        if (found == m_attributes.end()) return false;
        value = found->second;
        return true;
    }

  private:
    int m_code = 0;
    std::string m_message;
    std::map<std::string, long> m_attributes;
};

}  // namespace Util
