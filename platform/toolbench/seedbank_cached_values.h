// What the content engine says about the company's country, for those who ask often.
#pragma once

#include "platform/choicebook/prefs.h"

class SeedbankCachedValues {
  public:
    // Whether vendors and accounts carry sales tax codes too, and sales and purchases have tax
    // items of their own.
    static bool UsingExtendedTaxModel() {
        const PrefsTag* preferences = PrefGetPrefHandleRef();
        return preferences && preferences->GetExtendedTaxModel();
    }
    static bool AllowTaxOnPurchases() { return UsingExtendedTaxModel(); }
};
