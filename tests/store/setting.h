// The environment of a test.
#pragma once

#include <cstdlib>
#include <optional>
#include <string>

// A variable of the environment for as long as the object lives.
class Setting {
  public:
    Setting(const char* name, const std::string& value) : m_name(name) {
        if (const char* before = std::getenv(name)) m_before = before;
        setenv(name, value.c_str(), 1);
    }
    ~Setting() { m_before ? setenv(m_name, m_before->c_str(), 1) : unsetenv(m_name); }

  private:
    const char* m_name;
    std::optional<std::string> m_before;
};
