// The names that the company pays through its bank's bill payment service. Nothing is sent from
// here: a payee that has changed is marked, for the application's next connection to the bank.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

struct PayeeTag {
    std::uint32_t bankID = 0;
    // What the bank calls the payee.
    char id[33] = {};
    // The bank has its own address for a payee that many of its customers pay.
    bool isStandardMerchant = false;
    bool isToBeSent = false;
};

// What the bank knows of a payee.
struct PayeeDetails {
    std::string name, companyName, accountNumber, phone;
    std::vector<std::string> address;  // without empty lines

    bool operator==(const PayeeDetails&) const = default;
};

// Whether the name is a payee. Answers from the company file, and so knows what other users did.
bool ReadPayee(const ElementRef& name, PayeeTag* payee);
// True as well when the file can't be read, where ReadPayee has nothing to give.
bool IsPayeeOnline(const ElementRef& name);
inline bool IsPayeeStandardMerchant(const PayeeTag& payee) { return payee.isStandardMerchant; }
Util::Status WritePayee(const ElementRef& name, const PayeeTag& payee);

inline bool OnlineUpdateNeeded(const PayeeDetails& before, const PayeeDetails& now) {
    return before != now;
}
// Whether a bank can send money there. The person is told what is missing.
bool OnlinePayeeIsValid(const PayeeDetails& details);

// Payments that the bank hasn't made yet, and those of them that it hasn't even heard of.
enum PayeePayments : int { pendingPayments = 0, unsentPayments = 2 };
Util::Status AddPaymentForPayee(const ElementRef& name, bool isSent);
// True as well when the file can't be read.
bool AnyPaymentsForPayee(const ElementRef& name, int kind);

// These belong to the transaction that changes the name, whose Commit answers a failure, and pass
// over a name that is no payee.
void UpdatePayee(const ElementRef& name);
void DeletePayee(const ElementRef& name);
// The payments go to the survivor. Unless that is a payee already it becomes this one, of which the
// bank has to hear.
void MergePayee(const ElementRef& merged, const ElementRef& survivor);
