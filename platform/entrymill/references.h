// What the edit-list engine asks about the transactions that name an element.
#pragma once

#include <set>

#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"

// How many transactions name the element; memorized ones don't count.
int GetTransactionCount(OvEnumerations::EdListTypeType list, int recNum);
inline bool ElementHasTargets(const ElementRef& element) {
    return GetTransactionCount(element.GetEdListType(), element.GetRecNum()) > 0;
}

// The record numbers by which transactions name elements of the list, whether there are such
// elements or not. Memorized transactions count.
std::set<int> GetNamedInTransactions(OvEnumerations::EdListTypeType list);

// Puts the replacement in the place of the element in all transactions, or in none and answers a
// failed status. However many they are, it takes a few statements: who has to look at each line
// uses ChangeTargs instead.
enum class Among { allTransactions, notMemorized };
Util::Status ReplaceInTransactions(const ElementRef& element, const ElementRef& replacement,
                                   Among which = Among::allTransactions);
// The lines of the account count as not yet found on a bank statement. Memorized ones never were.
Util::Status ForgetCleared(const ElementRef& account);
