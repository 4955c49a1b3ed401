// The countries in which a company can be at home, as its preferences number them.
#pragma once

#include "platform/basekit/tstring.h"

enum CountryType : int { countryUS = 0, countryCanada = 1, countryUK = 2 };

// Where people write the month before the day, and the state behind the city.
constexpr bool IsInNorthAmerica(int country) {
    return country == countryUS || country == countryCanada;
}

inline Util::TString CountryNameFromCountryType(int country) {
    constexpr const char* names[] = {"US", "Canada", "UK"};
    return country >= countryUS && country <= countryUK ? names[country] : "Other";
}
