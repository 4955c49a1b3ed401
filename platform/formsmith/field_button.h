// A small button inside a quantity field. It goes with its field, or with DestroyFieldButton.
#pragma once

#include "platform/basekit/tstring.h"

class FormObjTag;
struct Bitmap;

enum ButtonMsgTag { buttonClicked = 0 };

struct FieldButton {
    using Procedure = int (*)(FieldButton* button, ButtonMsgTag message);

    // A person clicks the button.
    void Click() { procedure(this, buttonClicked); }

    FormObjTag* const field;
    const Procedure procedure;
    const Bitmap* const picture;
    // What a person who has only the keyboard gets instead.
    void (*onKey)(FormObjTag* field) = nullptr;
    // What the quantity is of: record numbers, and whatever else the procedure has to know.
    int item = 0, unit = 0;
    Util::TString parameters = {};
};

// Only such a field has room for a button.
bool FormObjIsQuantity(const FormObjTag* field);
// Null without one.
FieldButton* FormObjGetFieldButton(const FormObjTag* field);
// Answers the one that the field has already, if any. The caller keeps the picture.
FieldButton* CreateFieldButton(FormObjTag* field, FieldButton::Procedure procedure,
                               const Bitmap* picture);
inline FormObjTag* ButtonGetRefCon(const FieldButton* button) { return button->field; }

// For this folder alone.
void ForgetFieldButton(const FormObjTag* field);
