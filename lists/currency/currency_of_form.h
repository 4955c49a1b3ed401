// The currency that an edit form holds.
#pragma once

#include "lists/currency/el_ccurrency.h"
#include "platform/rollbook/edit_form.h"

// Null for the form of another list.
inline CCurrency* GetCurrencyFromFormWin(const FormWinTag* form) {
    return dynamic_cast<CCurrency*>(EdListGetFormElement(form));
}
