// Items that are looked for by what they are, and not by their name. They are found by a key,
// however long the list is.
#pragma once

#include <vector>

#include "lists/items/el_citem_record.h"

class CName;

namespace ItemRoles {

// The first one in the list's order; 0 when there is none.
int FindSpecial(OvEnumerations::SpecialItemType special);
std::vector<int> GetTaxGroups();
// Whether a sales tax is owed to the vendor.
bool IsTaxAgency(const CName& vendor);

}  // namespace ItemRoles
