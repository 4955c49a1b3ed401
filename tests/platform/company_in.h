// Stands for a company that is at home in a country, where no company file is needed.
#pragma once

#include "platform/choicebook/prefs.h"
#include "platform/toolbench/countries.h"

class CompanyIn {
  public:
    static constexpr int elsewhere = 3;

    explicit CompanyIn(int country) {
        m_preferences.SetCountry(country);
        PrefGetPrefHandleRef() = &m_preferences;
    }
    ~CompanyIn() { PrefGetPrefHandleRef() = nullptr; }

  private:
    PrefsTag m_preferences;
};
