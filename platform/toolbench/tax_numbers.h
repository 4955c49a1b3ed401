// The numbers by which tax authorities know people and businesses. Verify says whether a text has
// the form of such a number, with or without its dashes and blanks; BizLogicVerify also whether it
// can have been issued, and takes an empty text.
#pragma once

#include <string>

#include "platform/basekit/result.h"

namespace TaxNumberResult {
inline constexpr ResultCode ssnDigits = Result::Code(0x80042750);
inline constexpr ResultCode ssnArea = Result::Code(0x80042751);
inline constexpr ResultCode ssnZeros = Result::Code(0x80042752);
inline constexpr ResultCode businessNumber = Result::Code(0x80042753);
}  // namespace TaxNumberResult

class TaxNumber {
  public:
    explicit TaxNumber(const char* text);

  protected:
    bool IsNineDigits() const;

    std::string m_number;  // without dashes and blanks
};

// A social security number.
class SSNType : public TaxNumber {
  public:
    using TaxNumber::TaxNumber;
    bool Verify(bool mayBeEmpty) const { return m_number.empty() ? mayBeEmpty : IsNineDigits(); }
    ResultCode BizLogicVerify() const;
    // All zeros stand for a number that has been applied for.
    bool IsAppliedFor() const { return m_number == "000000000"; }
    // As 123-45-6789; what hasn't that form, without its dashes and blanks.
    std::string Format() const;
};

// An employer's number.
class FederalIDType : public TaxNumber {
  public:
    using TaxNumber::TaxNumber;
    bool Verify(bool mayBeEmpty) const { return m_number.empty() ? mayBeEmpty : IsNineDigits(); }
    ResultCode BizLogicVerify() const {
        return Verify(true) ? Result::ok : TaxNumberResult::businessNumber;
    }
};

// The number of a business where sales and purchases are taxed. Countries differ in its form: any
// letters and digits will do, as long as there is a digit.
class BusinessNumberType : public TaxNumber {
  public:
    using TaxNumber::TaxNumber;
    bool Verify(short country, bool mayBeEmpty) const;
    ResultCode BizLogicVerify(short country) const {
        return Verify(country, true) ? Result::ok : TaxNumberResult::businessNumber;
    }
    // In capitals, without dashes and blanks.
    std::string Format(short country) const;
};
