/*
 * Answers from the open company's preferences, or from a default set that lives as long as the
 * program.
 */
#include "platform/choicebook/current_prefs.h"

const PrefsTag& Preferences() {
    static const PrefsTag initial;
    return PrefGetPrefHandle() ? *PrefGetPrefHandle() : initial;
}

bool UsesCurrencies() { return Preferences().GetUseMultiCurrency(); }

int HomeCurrencyId() { return Preferences().GetHomeCurrency().GetRecNum(); }
