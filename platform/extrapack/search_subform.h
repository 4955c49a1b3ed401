// The search field of a list window. While a text is typed into it, the window shows only the
// elements whose name or cells contain that text, in capital or small letters and with or without
// accents.
#pragma once

#include <string>
#include <string_view>

#include "platform/basekit/codepage.h"
#include "platform/rollbook/element.h"

// By which the application tells the fields of the lists apart. Other lists have the number of
// their type, and names that of their view.
namespace SearchField {
enum Kind : int {
    accounts = 0,
    items = 5,
    memorizedTransactions = 6,
    payItems = 7,
    priceLevels = 40,
    templates = 42,
    salesReps = 43,
    payMethods = 44,
    vehicles = 45,
    paySchedules = 46,
    salesTaxCodes = 47,
    shippingMethods = 48,
    billingRateLevels = 49,
};
}  // namespace SearchField

class ElfListSubformHandler {
  public:
    // The forms that hold the field.
    enum Form : int {
        usualForm = 30350,
        accountsForm = 30357,
        payItemsForm = 30358,
        smallListForm = 30359,
    };
    // `kind` is a SearchField, `form` one of these.
    ElfListSubformHandler(int kind, int form) : m_kind(kind), m_form(form) {}
    virtual ~ElfListSubformHandler() = default;

    int GetKind() const { return m_kind; }
    int GetForm() const { return m_form; }

    void SetFindText(const char* text) {
        m_findText = CodePage::ToBaseLetters(std::string_view(text).substr(0, longestText));
    }
    bool HasFindText() const { return !m_findText.empty(); }
    // Always without such a text.
    bool Matches(std::string_view text) const {
        return CodePage::ToBaseLetters(text).find(m_findText) != std::string::npos;
    }
    // What else a list lets people look for.
    virtual bool Shows(const CAbstractEdListElement& element) const { return true; }
    // What the window says about its selected element; empty when nothing.
    virtual std::string GetNote() const { return {}; }

  private:
    static constexpr std::size_t longestText = 59;

    int m_kind;
    int m_form;
    std::string m_findText;  // in base letters
};

class ListSearchSubformHandler : public ElfListSubformHandler {
  public:
    explicit ListSearchSubformHandler(int kind, int form = usualForm)
        : ElfListSubformHandler(kind, form) {}
};

class AcctListSearchSubformHandler : public ElfListSubformHandler {
  public:
    explicit AcctListSearchSubformHandler(int kind, int form = smallListForm)
        : ElfListSubformHandler(kind, form) {}
};
