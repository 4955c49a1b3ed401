// The countries in which a company can be at home, as its preferences number them.
#pragma once

#include "platform/basekit/tstring.h"

enum CountryType : int { countryUS = 0, countryCanada = 1, countryUK = 2 };

// Where people write the month before the day, and the state behind the city.
constexpr bool IsInNorthAmerica(int country) {
    return country == countryUS || country == countryCanada;
}

// The code of the currency there; empty for a country that isn't told from others.
constexpr const char* GetCurrencyOfCountry(int country) {
    constexpr const char* codes[] = {"USD", "CAD", "GBP"};
    return country >= countryUS && country <= countryUK ? codes[country] : "";
}

// The last one stands for every other country.
inline constexpr const char* countryNames[] = {"US", "Canada", "UK", "Other"};

inline Util::TString CountryNameFromCountryType(int country) {
    return country >= countryUS && country <= countryUK ? countryNames[country] : "Other";
}
