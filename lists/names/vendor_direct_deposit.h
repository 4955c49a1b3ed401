// The bank account into which a vendor is paid. The record of every name has one.
#pragma once

#include <cstdint>
#include <cstring>

struct VendorDirectDepositAccount {
    enum AccountType : std::int32_t { noType = 0, checking = 1, savings = 2 };

    // The payment service fills in this one, the payment key and the account's id.
    char payeeID[41] = {};
    std::uint8_t useDirectDeposit = 0;
    std::uint8_t sendConfirmation = 0;
    std::uint8_t reserved = 0;
    std::int32_t paymentKey = 0;
    char accountID[41] = {};
    char bankName[51] = {};
    char routingNumber[11] = {};
    char accountNumber[29] = {};
    AccountType accountType = noType;

    // Whether money can be sent there; not whether the company wants to.
    unsigned char IsValid() const {
        return *payeeID && *accountID && *bankName && *routingNumber && *accountNumber &&
               (accountType == checking || accountType == savings);
    }
    void Clear() { *this = {}; }
    void CopyVendorDDAccountData(const VendorDirectDepositAccount& from) { *this = from; }
    static constexpr int Size() { return 184; }
    bool operator==(const VendorDirectDepositAccount&) const = default;
};
static_assert(sizeof(VendorDirectDepositAccount) == VendorDirectDepositAccount::Size());
