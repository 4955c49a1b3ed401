// The number by which a bank is known to the clearing house: nine digits, of which the last checks
// the others.
#pragma once

#include <string_view>

constexpr bool ACHCheckDigitOK(std::string_view routingNumber) {
    constexpr int weights[] = {3, 7, 1, 3, 7, 1, 3, 7, 1};
    if (routingNumber.size() != std::size(weights)) return false;
    int sum = 0;
    for (std::size_t at = 0; at < routingNumber.size(); ++at) {
        if (routingNumber[at] < '0' || routingNumber[at] > '9') return false;
        sum += (routingNumber[at] - '0') * weights[at];
    }
    // Zeros alone add up too, but are no bank.
    return sum != 0 && sum % 10 == 0;
}
