// What the screens of a review show of one record of the list review.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/tstring.h"

struct ModDetails {
    Util::TString label;  // the title of a field
    Util::TString oldValue;
    Util::TString newValue;
};

// Appends a line for each field whose former value differs from the one that it has now, or else a
// line that says so.
void GetListReviewElementModDetails(const int& recNum, std::vector<ModDetails>& details);

// Empty for a type that there isn't.
std::string PayrollItemTypeName(int type);
