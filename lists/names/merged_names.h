// What the survivor of a merge of two names takes over from the other one: what it lacks itself. A
// merge can't be taken back, and a vendor without the mark and the number of the other one would
// get no 1099 form.
#pragma once

#include <string>

#include "platform/basekit/status.h"

class CName;

// What both have and the survivor keeps as its own, "phone and terms"; empty for nothing. The tax
// number is a question of its own.
std::string GetLostToMerge(const CName& merged, const CName& survivor);
bool HaveTwoTaxNumbers(const CName& merged, const CName& survivor);

// Writes the survivor if it lacked anything, or is to have the tax number of the other one.
Util::Status FillGapsByMerge(const CName& merged, CName& survivor, bool takesTaxNumber);
