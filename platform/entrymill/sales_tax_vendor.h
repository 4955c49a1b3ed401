#pragma once

#include "platform/entrymill/transactions.h"

// Lines on a sales tax account name the vendor to whom the tax is owed. Binds `vendor`, an element
// of the name list, to the one for a line that names nobody: who stands on the account's other
// lines, or else a vendor "Sales Tax Agency", who is made when there is none. False on failure.
bool RebuildSalesTaxVendorName(CAbstractEdListElement& vendor, const TargType& line);
