// The columns of a drop-down of accounts or names: the name, the type and, in a company with
// several currencies, the currency.
#pragma once

#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/form.h"

struct DropDownColumns {
    // Where each ends, in the units of forms.
    int name, type, currency;

    int GetWidth() const { return ToPixels(UsesCurrencies() ? currency : type); }
    void CopyEnds(short* ends) const {
        ends[0] = ToPixels(name);
        ends[1] = ToPixels(type);
        if (UsesCurrencies()) ends[2] = ToPixels(currency);
    }

  private:
    static short ToPixels(int units) {
        return static_cast<short>(FormPosition2PixelH(units, false));
    }
};
