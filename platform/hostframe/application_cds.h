// What the application says of itself.
#pragma once

#include "platform/choicebook/prefs.h"
#include "platform/toolbench/countries.h"

class ApplicationCDS {
  public:
    static const ApplicationCDS& GetInstance() {
        static const ApplicationCDS instance;
        return instance;
    }
    // The country whose rules it follows, such as "US".
    Util::TString GetLocale() const {
        const PrefsTag* preferences = PrefGetPrefHandle();
        return CountryNameFromCountryType(preferences ? preferences->GetCountry() : countryUS);
    }
};
