// What the transactions say about names beside their balances. Like those, the totals of estimates
// follow from the lines before a database transaction reaches the file.
#pragma once

#include <set>
#include <vector>

#include "platform/basekit/datetype32.h"
#include "platform/entrymill/balances.h"

// The estimates of a name have changed. Approvers keep the total; a refusal undoes everything.
struct ApproveDataEstimates {
    int m_name;
    // In the currency of the estimates. Blank without any.
    BalType m_total;
};

// What the lines of the name add up to in each account.
Util::Status SumLinesOfName(int name, std::vector<ApproveDataBalances::Change>& sums);

// The total of its estimates, as ApproveDataEstimates has it.
Util::Status SumEstimatesOfName(int name, BalType& total);

// A line that charged something to a name, and is paid.
struct PaidCharge {
    int name, account;
    DateType32 date;
    DateType32 lastPayment;  // the null date when none is linked to it
};
// In one query, however many the names are.
Util::Status ReadPaidCharges(const std::set<int>& names, std::vector<PaidCharge>& found);

// Of the customer's invoices that aren't paid; the null date when none of them has one.
Util::Status ReadFirstDueDate(int customer, DateType32& due);

// For this folder alone, see CountLines.
void NoteEstimatesOfLines(const char* condition, int recNum);
