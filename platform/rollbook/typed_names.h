// What a person means who types the name of an element, in a field or in a command.
#pragma once

#include <string>
#include <vector>

#include "platform/rollbook/list.h"

struct TypedName {
    // Several of them where the name leaves that open.
    std::vector<int> records = {};
    // None has the name with the accents that were typed.
    bool hasOtherAccents = false;
};

// Those of the records that have this as their full name, or as another one by which their list
// finds them; or else as their own name, with any of those above; or else as their number or code.
// The accents count only as long as one is found with them, and capital letters never.
TypedName EdListFindTyped(EdListTag* list, const std::vector<int>& records,
                          const std::string& typed);

// All of that view in the list's order, inactive ones too.
std::vector<int> EdListGetRecords(EdListTag* list, short view = 0);
