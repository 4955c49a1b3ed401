#include "platform/formsmith/field_button.h"

#include <map>

#include "platform/formsmith/combo_box.h"
#include "platform/formsmith/form_object.h"

namespace {

std::map<const FormObjTag*, FieldButton>& Buttons() {
    // Never destroyed: forms may be closed while the program ends.
    static auto& buttons = *new std::map<const FormObjTag*, FieldButton>;
    return buttons;
}

}  // namespace

bool FormObjIsQuantity(const FormObjTag* field) {
    ComboBox* combo = FormObjGetComboBox(field);
    return (field->GetFormat() & quantityFormat) || (combo && combo->OnIsQuantity());
}

FieldButton* FormObjGetFieldButton(const FormObjTag* field) {
    const auto found = Buttons().find(field);
    return found != Buttons().end() ? &found->second : nullptr;
}

FieldButton* CreateFieldButton(FormObjTag* field, FieldButton::Procedure procedure,
                               const Bitmap* picture) {
    return &Buttons().emplace(field, FieldButton{field, procedure, picture}).first->second;
}

void ForgetFieldButton(const FormObjTag* field) { Buttons().erase(field); }
