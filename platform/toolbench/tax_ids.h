// The income-tax lines of the form that the company files. Accounts are assigned to them, so that
// the year's tax return can be read from the books.
#pragma once

#include <string>
#include <vector>

// Above 0 when the company tracks income tax: it says in its preferences which form it files.
int IsIncomeTaxOn();

// Two lines belong to no form: not assigned yet, and not to be taxed.
inline constexpr short taxLineUnassigned = 0;
inline constexpr short taxLineNotTaxed = 9920;

class TaxIDList {
  public:
    // Reads the lines of the company's form. Without one there are none, and the list isn't ready.
    void SetUp(int, int);
    bool IsReady() const { return !m_lines.empty(); }

    bool IsTaxLineIDValid(short line) const;
    // For a line that isn't one of the form's, what it says instead: "<Unassigned>".
    std::string GetTaxString(short line) const;
    // Whether an account of the type belongs on that line.
    bool Compatible(short line, int accountType) const;

    struct Line {
        short id;
        std::string text;
        unsigned types;
    };
    const std::vector<Line>& GetLines() const { return m_lines; }

  private:
    const Line* Find(short line) const;

    std::vector<Line> m_lines;
};

// The one list of the application, set up for the current preferences.
TaxIDList* GetTaxIDPtr();

// Walks the lines and remembers whether one of them was the line to match.
class TaxIDListIteratorHelper {
  public:
    explicit TaxIDListIteratorHelper(short match) : m_match(match) {}

    bool IsReady() const { return GetTaxIDPtr()->IsReady(); }
    // Null after the last line.
    const TaxIDList::Line* First();
    const TaxIDList::Line* Next();
    bool WasMatched() const { return m_matched; }

  private:
    const short m_match;
    std::size_t m_next = 0;
    bool m_matched = false;
};

// The line for a new account of the type. False when the form has none.
bool GetDefaultTaxLineAssignment(int form, int accountType, short& line);
