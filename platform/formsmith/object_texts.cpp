#include "platform/formsmith/object_texts.h"

#include "platform/basekit/tstring.h"
#include "platform/formsmith/form.h"

FormStaticText FormObjGetStaticText(FormObjTag& object) {
    FormStaticText text;
    object.manager.Send(formGetStaticText, &object, reinterpret_cast<std::int64_t>(&text));
    return text;
}

std::string FormObjGetCurrencyCode(FormObjTag& field) {
    Util::TString code;
    if (field.manager.Send(formGetCurrencyKind, &field) != noCurrency) {
        field.manager.Send(formGetCurrencyCode, &field, 0, reinterpret_cast<std::int64_t>(&code));
    }
    return code.c_str();
}
