// The numbers that people see on checks, invoices and other documents.
#pragma once

#include <string>

#include "platform/entrymill/whole_transaction.h"

// The number after that of the last transaction of its kind; checks count for each bank account.
// Only the last digits count on, so "A-099" is followed by "A-100". Empty when it can't be told.
std::string GetNextDocNumber(const TransTag& trans);
