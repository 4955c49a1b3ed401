// How the company and its banks exchange data, as the banks have said of themselves. By file link,
// people load a file from the bank's website; then the bank's rules for numbers don't matter.
#pragma once

#include <cstdint>

#include "platform/wiretext/oestring.h"

class EBCache {
  public:
    static bool IsBankOFX(const char* bankName);
    static bool IsBankCreditCardOnly(const char* bankName);
    static bool IsBrandingFileLinkPreferredS(const OEString& bankName);
    static bool IsAnyAcctExpFileLinkPreferred(std::uint32_t bankId);
    // By the record number of an account.
    static bool IsFileLinkPreferred(int account);
    static bool IsExpFileLinkPreferred(int account) { return IsFileLinkPreferred(account); }
};
