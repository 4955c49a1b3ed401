// The choices of a drop-down over a list: the elements of one of its views that all filters admit.
// A person who types a name that the list doesn't have can add it on the way.
#pragma once

#include <memory>
#include <vector>

#include "platform/formsmith/choices.h"

class CAbstractEdListElement;
class EdListTag;

// Leaves elements out of what a drop-down offers.
class FOEditFilter {
  public:
    virtual ~FOEditFilter() = default;
    virtual bool Admits(const CAbstractEdListElement& element) const = 0;
    // By which FOEditRemoveFilter finds it.
    virtual short GetClass() const { return 0; }
};

class ListChoices final : public Choices {
  public:
    explicit ListChoices(EdListTag* elements) : list(elements) {}

    EdListTag* const list;
    short view = 0;
    short viewForNew = 0;  // in which missing elements are added; 0 is `view`
    std::vector<std::unique_ptr<FOEditFilter>> filters;

    // Inactive elements are left out unless one of them is chosen.
    PickListTag GetOffered(const FormValue& value) const override;
    std::string GetText(const FormValue& value) const override;
    // A name that the list doesn't have stays a text.
    bool Resolve(FormValue& entered) const override;
    Outcome Choose(FormObjTag& field, FormValue& value) override;
    // An inactive element isn't offered, but who types its name gets it, and is told.
    void Settle(bool isTaken) override;

  private:
    int m_named = 0;  // by the last value that was entered
};

// These pass over what is no drop-down over a list.
void FOEditChangeView(FormObjTag* object, short view, int);
void FOEditSetDefaultView(FormObjTag* object, short viewForNew);
// Takes the filter over.
void FOEditAddFilter(FormObjTag* object, FOEditFilter* filter);
void FOEditRemoveFilter(FormObjTag* object, short filterClass, int, int);
