// A field that lies in memory: in the record that a form edits, or in a variable. It has neither
// rules nor listeners.
#pragma once

#include <cstddef>

#include "platform/formsmith/form_binding.h"

class MemoryField final : public FormField {
  public:
    // `base` holds the start of the record, which may become another one while the form is open.
    // Texts have their terminator within `width`; numbers are 1, 2 or 4 bytes wide.
    MemoryField(void* const& base, std::size_t offset, std::size_t width, bool isText)
        : m_base(base), m_offset(offset), m_width(width), m_isText(isText) {}

    FormValue Get() override;
    bool CanHold(const FormValue& value) override;
    ResultCode Set(const FormValue& value, const Accept& accepts, CBFunctor0 sender) override;
    void Advise(CBFunctor0) override {}
    void Unadvise(CBFunctor0) override {}

  private:
    char* GetPlace() const { return static_cast<char*>(m_base) + m_offset; }

    void* const& m_base;
    const std::size_t m_offset;
    const std::size_t m_width;
    const bool m_isText;
};
