// Checks and bill payments that are paid straight into a vendor's bank account. The note of it
// leaves the file with its transaction.
#pragma once

#include "platform/basekit/status.h"

struct DirectDeposit {
    enum State : int { toBeSent = 0, paid = 1, sent = 2, cancelled = 3 };

    int transaction = 0;
    State state = toBeSent;
    bool isInUse = true;  // the transaction is still to be paid in this way
    int paymentKey = 0;   // of the vendor's account

    Util::Status Save() const;
};

Util::Status DeleteDirectDeposit(int transaction);

// The numbers by which queries ask for them, among checks and among bill payments.
namespace DQE {
inline constexpr int TXNCheDirect_deposit_status = 0x2801A2, TXNCheIs_direct_deposit = 0x2802CE,
                     TXNChePayment_key = 0x280751;
inline constexpr int TXNBchDirect_deposit_status = 0x1E01A2, TXNBchIs_direct_deposit = 0x1E02CE,
                     TXNBchPayment_key = 0x1E0751;
}  // namespace DQE
