// The balances of accounts and names follow from the lines of transactions. Whoever writes, changes
// or deletes lines does nothing more for it: before a database transaction reaches the file, the
// amounts of each transaction that it changed must add up to zero in the home currency, and whoever
// keeps balances writes them, so that lines and balances reach the file together or not at all.
//
// Memorized and pending transactions, estimates and orders change no balance.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/result.h"
#include "platform/rollbook/types.h"
#include "platform/toolbench/approve.h"

// By how much the lines of some accounts, and among them those of some names, have changed.
// Approvers add this to the balances that they keep; a refusal undoes everything.
struct ApproveDataBalances {
    struct Change {
        int m_account;  // record numbers
        int m_name;
        BalType m_home;
        BalType m_own;  // in the currency of the transactions
    };
    std::vector<Change> m_accounts;  // each account once, without a name
    std::vector<Change> m_names;     // each name once for each account; lines without one left out
    // Those whose lines are to be summed anew, since another account counts for them now.
    std::vector<int> m_recountedNames;
};

// An account has become, or is no longer, one where names owe or are owed. Those with lines there
// are counted anew when the transaction ends.
void RecountNamesOf(int account);

// Adds a change to the balances that an element of a list keeps, and writes them.
template <class Element>
Util::Status AddToBalance(int recNum, const ApproveDataBalances::Change& change) {
    Element element(recNum, featurePlain);
    if (element.IsNotValid()) return {};
    const auto hasOverflowed = [&] {
        return (element.GetEndingBal().flags | element.GetEndingBalHome().flags) &
               BalType::overflow;
    };
    const bool hadOverflowed = hasOverflowed();
    element.AddToEndingBal(change.m_home, change.m_own);
    if (hasOverflowed() && !hadOverflowed) {
        return Util::Status(Result::fail,
                            '"' + std::string(element.GetName()) +
                                "\" would get a balance that is too large to keep. Nothing was "
                                "saved.");
    }
    return !element.IsDirty() || element.WriteToDisk(writeInternalFields)
               ? Util::Status()
               : Util::Status(Result::fail, Element::LastFailure());
}

// The answer of an element that isn't new to who sets its balance.
template <class Element>
ResultCode RefuseToSetBalance(const Element& element) {
    Element::Succeeded(
        {Result::fail, "The balance of \"" + std::string(element.GetName()) +
                           "\" follows from its transactions. Enter one to change it."});
    return Result::fail;
}

// What all lines of the account add up to. A sum that is too large is marked as an overflow.
Util::Status SumLinesOfAccount(int account, BalType& home, BalType& own);

// What people are told about a transaction that isn't written because its amounts don't add up.
Util::Status UnequalAmounts();

// For this folder alone: counts the lines for which the condition holds with that record number,
// with -1 before they change and with 1 afterwards, in the transaction that changes them.
inline constexpr char ofTransaction[] = "transaction_id = ?";
inline constexpr char thisLine[] = "transaction_lines.id = ?";
void CountLines(int sign, const char* condition, int recNum);
// The same for lines that name no item.
void CountAmounts(int sign, const char* condition, int recNum);
