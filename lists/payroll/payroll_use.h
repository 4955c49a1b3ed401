// What keeps an element of the payroll lists from being deleted: the payroll itself needs it, an
// employee has it, or a transaction names it.
#pragma once

#include "frame/small_list.h"
#include "platform/wagedepot/payroll_texts.h"

struct PayrollUse {
    // Entries of Strings::payrollRefusals.
    short neededWarning, employeeWarning;
    // What is offered instead of deleting it.
    TransactionUse transactions;
    const char* hideHelp;
};

bool IsUsedInPayroll(CAbstractEdListElement& element, const PayrollUse& use, bool isNeeded,
                     bool showMessages);
