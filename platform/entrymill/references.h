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

// Puts the target in the place of the source in all transactions, memorized ones included, or in
// none and answers a failed status. The source does it, and may change more with it; the fields
// that it leaves follow by themselves.
inline Util::Status ReplaceInTransactions(CAbstractEdListElement& source,
                                          CAbstractEdListElement& target) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded())
        status = ChangeMasters(source, [&](MasterType& master) {
            const bool isUpdated = source.UpdateItemInMaster(&master, target);
            return master.Replace(source, target) || isUpdated;
        });
    if (status.Succeeded())
        status = ChangeTargs(source, [&](TargType& line) {
            const bool isUpdated = source.UpdateItemInTarg(&line, target);
            return line.Replace(source, target) || isUpdated;
        });
    return status.Succeeded() ? transaction.Commit() : status;
}
