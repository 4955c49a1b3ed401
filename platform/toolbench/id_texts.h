// Numbers by which authorities and banks know people and companies. Each is made for a text that it
// may put into its usual form.
#pragma once

#include <string>

class IDText {
  public:
    explicit IDText(const char* text) : m_text(text) {}
    virtual ~IDText() = default;
    // Whether it is complete. `puts` it into its usual form when it is.
    virtual bool Verify(bool puts) = 0;
    const char* c_str() const { return m_text.c_str(); }

  protected:
    std::string m_text;
};

// 123-45-6789 of a person or 12-3456789 of an employer; nine digits alone are a person's.
class FederalIDOrSSNType final : public IDText {
  public:
    using IDText::IDText;
    bool Verify(bool puts) override;
};

// What a bank's customers sign on with: any text without blanks.
class OFXUserIDType final : public IDText {
  public:
    using IDText::IDText;
    bool Verify(bool puts) override;
};
