// The company's fiscal year. It begins in January unless the file has the preference
// "FirstMonthOfFiscalYear".
#pragma once

#include <algorithm>
#include <cstdlib>

#include "platform/choicebook/prefs.h"

// Of the year in which the date lies.
inline DateType32 FirstDateOfFisYear(DateType32 date) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    const std::string chosen = preferences ? preferences->GetText("FirstMonthOfFiscalYear") : "";
    const int month = std::clamp(std::atoi(chosen.c_str()), 1, 12);
    return {1, static_cast<std::uint8_t>(month),
            static_cast<std::uint16_t>(date.year - (date.month < month))};
}
