// The addressees of an e-mail.
#pragma once

#include <algorithm>
#include <string>

struct CMailHeader {
    // Of addresses with semicolons or commas between them.
    static std::string GetFirstEmailAddressFromMany(const std::string& addresses) {
        std::string first = addresses.substr(0, addresses.find_first_of(";,"));
        std::erase(first, ' ');
        return first;
    }
};
