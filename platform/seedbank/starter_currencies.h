// The currencies that a company gets when it begins to work with several. They are a resource of
// the content engine.
#pragma once

#include <string>
#include <vector>

namespace Seedbank {

struct StarterCurrency {
    std::string code;
    std::string name;
    int decimalPlaces = 0;
};

// In the order of their codes.
std::vector<StarterCurrency> GetStarterCurrencies();

}  // namespace Seedbank
