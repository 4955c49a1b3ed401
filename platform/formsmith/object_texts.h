// Texts that a form's procedure is asked for whenever an object is shown, because they follow from
// what the form edits.
#pragma once

#include <string>

class FormObjTag;

struct FormStaticText {
    std::string style, text, help;
};
// Of a link. Without a text where its caption holds.
FormStaticText FormObjGetStaticText(FormObjTag& object);

// What stands beside an amount or a rate, such as "EUR"; empty for nothing.
std::string FormObjGetCurrencyCode(FormObjTag& field);
