// The address book's view of an item. It knows only those that are stored.
#pragma once

#include <optional>

#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

namespace ABM {

struct EDLItem {
    // By the name with those of its parents; nothing when no item has it.
    static std::optional<EDLItem> Create(EdListTag* items, const char* name) {
        const auto item = EdListInstantiateClass(items, 0, featurePlain);
        if (!item->StringToItem(name, searchExact, 0)) return {};
        return EDLItem{item->GetRecNum()};
    }

    int recNum;
};

}  // namespace ABM
