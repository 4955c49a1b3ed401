// The countries in which a company can be at home, as its preferences number them.
#pragma once

#include "platform/basekit/tstring.h"

enum CountryType : int { countryUS = 0, countryCanada = 1, countryUK = 2 };

inline Util::TString CountryNameFromCountryType(int country) {
    constexpr const char* names[] = {"US", "Canada", "UK"};
    return country >= countryUS && country <= countryUK ? names[country] : "Other";
}
