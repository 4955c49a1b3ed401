// What the field of a form asks of an element that a person adds by typing its name there, such as
// being a tax agency.
#pragma once

class CAbstractEdListElement;

// A filter of a drop-down (FOEditFilter) that can make a new element one that it admits.
class PreparesAdded {
  public:
    virtual ~PreparesAdded() = default;
    virtual void Prepare(CAbstractEdListElement& added) const = 0;
};

class ListChoices;

// While it lives, the next element that is set up for a typed name is added through the field with
// these choices. What is added meanwhile, in the form of that element, isn't.
class AddingThroughField {
  public:
    explicit AddingThroughField(const ListChoices& choices);
    ~AddingThroughField();
    AddingThroughField(const AddingThroughField&) = delete;
    AddingThroughField& operator=(const AddingThroughField&) = delete;

    // Has the field's filters prepare the element, if it is the one.
    static void Prepare(CAbstractEdListElement& added);

  private:
    const ListChoices* const m_outer;
};
