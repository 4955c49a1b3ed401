// The report that a person gets with one click on a list element: the transactions that name it.
#pragma once

#include "platform/rollbook/element.h"
#include "platform/rollbook/element_ref.h"

// Shows the transactions that name the element, the latest first. Memorized ones are not among
// them.
void ShowTransactionsWith(const ElementRef& element, const char* name, short report = 0);

// The reports that show only some of them.
enum : short {
    reportOfOpenPurchaseOrders = 91,
    reportOfEstimates = 249,
    reportOfOpenSalesOrders = 258,
};

void RptOrva(short report, const CAbstractEdListElement* account, EdListTag* list, short view,
             const CAbstractEdListElement* element);

// The same with a running balance: of what the name owes or is owed, or else of the orders.
void RptOrvaBal(short report, const CAbstractEdListElement* account, EdListTag* list, short view,
                const CAbstractEdListElement* element);

// The account with which the application's report of missing checks starts the next time.
void RptSetMissingCheckAccount(const ElementRef& account);
// Hands it out once; afterwards it answers one that isn't valid.
ElementRef RptTakeMissingCheckAccount();
