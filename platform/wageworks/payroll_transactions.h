// What payroll reads from the company's transactions, and the adjustments that it adds to them.
#pragma once

#include <string>

#include "platform/entryline/transaction.h"

// The sum of the item's lines on the employee's paychecks up to the day; the null date takes all.
// It has overflowed when the file can't be read.
BalType OVPayrollYTDGetLifetimeAmount(const ElementRef& item, const ElementRef& employee,
                                      DateType32 until);

// An adjustment changes what is owed for payroll items, and leaves the accounts as they are.
void AddTargetForLiabAdjust(CTransaction& adjustment, const ElementRef& item,
                            const ElementRef& liabilityAccount, const BalType& amount,
                            const std::string& memo);
// Saves it.
Util::Status FinishTransForLiabAdjust(CTransaction& adjustment, DateType32 date,
                                      DateType32 payPeriodEnd);
