// A card number as everybody may see it.
#pragma once

#include <string>

#include "platform/basekit/tstring.h"

struct CARCreditCardPmtData {
    // All but the last four characters are crossed out.
    static Util::TString GetMaskedCreditCardNumber(const Util::TString& number) {
        constexpr std::size_t shown = 4;
        std::string masked = number.c_str();
        for (std::size_t i = 0; i + shown < masked.size(); ++i) masked[i] = 'x';
        return masked.c_str();
    }
};
