// What the edit-list engine asks about the transactions that name an element.
#pragma once

#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"

// How many transactions name the element; memorized ones don't count.
int GetTransactionCount(OvEnumerations::EdListTypeType list, int recNum);

// Puts the target in the place of the source in all transactions, memorized ones included, or in
// none and answers a failed status.
inline Util::Status ReplaceInTransactions(CAbstractEdListElement& source,
                                          CAbstractEdListElement& target) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded())
        status = ChangeMasters(
            source, [&](MasterType& master) { return source.UpdateItemInMaster(&master, target); });
    if (status.Succeeded())
        status = ChangeTargs(
            source, [&](TargType& line) { return source.UpdateItemInTarg(&line, target); });
    return status.Succeeded() ? transaction.Commit() : status;
}
