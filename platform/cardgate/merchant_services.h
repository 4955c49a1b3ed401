// Which services for taking card payments the user has. The application says it when it knows.
#pragma once

struct CreditCardPayment {
    static bool UserHasMerchantAccount() { return hasMerchantAccount; }
    // For taking payments online.
    static bool UserHasSPA() { return hasSPA; }
    static bool UserHasTerminalDownload() { return hasTerminalDownload; }

    inline static bool hasMerchantAccount = false;
    inline static bool hasSPA = false;
    inline static bool hasTerminalDownload = false;
};
