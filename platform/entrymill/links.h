// A link says that one transaction settles or fulfils another: a payment an invoice, a bill the
// line of a purchase order. It leaves the file with either of them.
#pragma once

#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/status.h"

struct TransactionLink {
    int recNum = 0;  // 0 until it is saved
    int kind = 0;    // as the application numbers them
    // Record numbers: the invoice or order, and what settles it. The lines are 0 when the link is
    // between the transactions as wholes.
    int transaction = 0;
    int line = 0;
    int linkedTransaction = 0;
    int linkedLine = 0;
    BalType amount;
    BalType quantity;

    // Fails when one of the transactions isn't in the file.
    Util::Status Save();
    Util::Status Delete() const;
};

// Those from and to a transaction, the oldest first.
Util::Status ReadLinks(int transaction, std::vector<TransactionLink>& found);
// The other names whose transactions are linked with those of the name, such as a customer who pays
// the invoice of a job: the record number of each.
Util::Status ReadLinkedNames(int name, std::vector<int>& found);
