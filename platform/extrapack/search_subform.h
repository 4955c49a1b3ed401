// The search field of a list window. While a text is typed into it, the window shows only the
// elements whose name contains that text, in capital or small letters.
#pragma once

#include <string>

#include "platform/basekit/text.h"
#include "platform/rollbook/element.h"

class ElfListSubformHandler {
  public:
    // `kind` tells the fields of the lists apart, `form` is the form that holds the field.
    ElfListSubformHandler(int kind, int form) : m_kind(kind), m_form(form) {}
    virtual ~ElfListSubformHandler() = default;

    int GetKind() const { return m_kind; }
    int GetForm() const { return m_form; }

    void SetFindText(const char* text) { m_findText = std::string(text).substr(0, longestText); }
    bool Matches(const char* name) const {
        return m_findText.empty() || Util::FindString(name, m_findText.c_str(), 0,
                                                      Util::LetterCase::ignore) != Util::notFound;
    }
    virtual bool Shows(const CAbstractEdListElement& element) const {
        char name[longestName];
        return Matches(element.GetName(name, nameWithNumber));
    }
    // What the window says about its selected element; empty when nothing.
    virtual std::string GetNote() const { return {}; }

  private:
    static constexpr std::size_t longestText = 59, longestName = 4096;

    int m_kind;
    int m_form;
    std::string m_findText;
};

class ListSearchSubformHandler : public ElfListSubformHandler {
    using ElfListSubformHandler::ElfListSubformHandler;
};

class AcctListSearchSubformHandler : public ElfListSubformHandler {
    using ElfListSubformHandler::ElfListSubformHandler;
};
