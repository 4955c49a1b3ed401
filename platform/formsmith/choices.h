// What stands behind a drop-down: a pick list (pick_list.h), a view of a list (list_choices.h) or a
// combo box (combo_box.h). The form knows no difference between them. It hands what a person has
// entered to Resolve, then to Choose, sets the property, and says with Settle how that went.
#pragma once

#include <string>

#include "platform/formsmith/form_value.h"

class FormObjTag;
struct PickListTag;

class Choices {
  public:
    enum class Outcome {
        refused,
        chosen,   // the value is for the property
        handled,  // all is done, and the property stays as it is
    };

    virtual ~Choices() = default;

    // The entries that a person sees in the open drop-down of a field with this value.
    virtual PickListTag GetOffered(const FormValue& value) const = 0;
    // The value as a person reads it.
    virtual std::string GetText(const FormValue& value) const = 0;
    // Turns a text or the number of an entry into a value where that changes nothing and asks
    // nobody. False when the field doesn't take it.
    virtual bool Resolve(FormValue& entered) const = 0;
    // Finishes that once the field may be changed; a person may be asked to add an entry.
    virtual Outcome Choose(FormObjTag& field, FormValue& value) { return Outcome::chosen; }
    // After Choose has answered `chosen`.
    virtual void Settle(bool isTaken) {}

    // While a field shows these choices.
    virtual void Attach(FormObjTag& field) {}
    virtual void Detach(FormObjTag& field) {}
};
