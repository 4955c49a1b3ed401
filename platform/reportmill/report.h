// The report that a person gets with one click on a list element: the transactions that name it.
#pragma once

#include "platform/rollbook/element.h"
#include "platform/rollbook/element_ref.h"

// Shows the transactions that name the element, the latest first. Memorized ones are not among
// them.
void ShowTransactionsWith(const ElementRef& element, const char* name);

void RptOrva(short report, const CAbstractEdListElement* account, EdListTag* list, short view,
             const CAbstractEdListElement* element);

// The account with which the application's report of missing checks starts the next time.
void RptSetMissingCheckAccount(const ElementRef& account);
// Hands it out once; afterwards it answers one that isn't valid.
ElementRef RptTakeMissingCheckAccount();
