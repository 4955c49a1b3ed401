// What the product's content says about income tax: the lines of the tax forms to which accounts
// are assigned. Each subject of taxation has a number of its own, which starter accounts carry, and
// a line on each form that asks for it.
#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace Seedbank {

class TaxLineMapping {
  public:
    // By the decimal number of the subject; null when there is none.
    static const TaxLineMapping* FindByID(const char* number);
    // The same for a line of any form.
    static const TaxLineMapping* FindByLine(short line);
    static std::span<const TaxLineMapping> GetAll();

    // The line of a form, 0 when the form doesn't ask for it. Forms are known by their codes in the
    // company preferences.
    short GetLine(int form) const;
    short GetT1040() const { return GetLine(3); }
    short GetT1020() const { return GetLine(1000); }
    short GetT1020S() const { return GetLine(1255); }
    short GetT1065() const { return GetLine(1613); }
    short GetT990() const { return GetLine(2000); }

    // As the form's line is read, "Deductions: Rents".
    std::string GetText(int form) const;

    short number;
    std::uint8_t section;
    bool isDefault;  // for new accounts of these types
    std::uint32_t types;
    const char* text;
};

}  // namespace Seedbank
