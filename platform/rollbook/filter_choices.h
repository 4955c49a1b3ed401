// What a report's filter offers for a view of a list before its elements.
#pragma once

#include "platform/formsmith/pick_list.h"
#include "platform/rollbook/list.h"

// The number of those choices, which is that of the criterion for the first record.
inline int EdListCritHowMany(const EdListTag* list, short view) {
    const EdListHelpInfo& help = list->GetHelp(view);
    const auto choices = PickListIDLoadResource(help.module, help.filterChoices);
    return choices ? static_cast<int>(choices->entries.size()) : 0;
}
