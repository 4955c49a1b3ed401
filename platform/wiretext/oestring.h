// The text type of the libraries that talk to banks.
#pragma once

#include <string>

class OEString {
  public:
    OEString(const char* text) : m_text(text) {}
    const char* c_str() const { return m_text.c_str(); }

  private:
    std::string m_text;
};
