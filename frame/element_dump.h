// Writes an element into a diagnostic dump: one tag for each value, in the order of the calls.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/basekit/datetype32.h"

class CAbstractEdListElement;

// A bank or tax number for diagnostic texts. Who knows its last digits can tell it from others, and
// do nothing with it.
std::string ShowLastDigits(const std::string& number);

class ElementDump {
  public:
    explicit ElementDump(const char* tag) : m_tag(tag) {}

    ElementDump& Tag(const char* name, const std::string& value);
    ElementDump& Tag(const char* name, std::int64_t value);
    ElementDump& Tag(const char* name, DateType32 date);
    // A bank or tax number, as ShowLastDigits has it.
    ElementDump& Secret(const char* name, const std::string& number);
    // Around tags that belong together.
    ElementDump& Open(const std::string& group);
    ElementDump& Close(const std::string& group);
    // Another element, which is called by its qualified name unless it is given one.
    ElementDump& Reference(const char* name, const CAbstractEdListElement& element);
    ElementDump& Reference(const char* name, const CAbstractEdListElement& element,
                           const std::string& fullName, std::optional<int> delCount = {});
    // Whether the element is deleted or inactive, and its times.
    ElementDump& State(const CAbstractEdListElement& element);

    void AppendTo(const char* file) const;

  private:
    const std::string m_tag;
    std::string m_text;
};
