// The forms on which a company reports its sales taxes to an agency. The agency names its form, and
// each sales tax item the line on which it is reported. No two lines have the same number, not even
// in different forms.
#pragma once

#include <map>
#include <string>
#include <vector>

struct SalesTaxReturnLine {
    std::string GetDisplayText() const { return "Line " + box + ": " + name; }

    short number;
    std::string box;  // what the form calls the line
    std::string name;
    bool isSelectable;  // a total follows from other lines, and no item is reported on it
};

class SalesTaxReturnCollection {
  public:
    using Return = std::vector<SalesTaxReturnLine>;
    // The form that every edition has.
    static constexpr short generalForm = 1;

    static SalesTaxReturnCollection& GetInstance();

    // Null when there is none of that number.
    const Return* FindReturn(short form) const;
    // What people call the forms, by their numbers.
    std::map<short, std::string> GetDisplayNames() const;
    const SalesTaxReturnLine* FindLine(short number) const;

  private:
    SalesTaxReturnCollection();

    std::map<short, Return> m_returns;
};
