// What a change of an item does to the transactions that name it.
#pragma once

#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

// Which of an item's accounts is replaced, and so where.
enum ItemAccntChangedTag : std::int32_t {
    itemIncomeChanged = 1,     // on sales forms
    itemAssetChanged = 2,      // of the inventory, or of a cost
    itemOnlyAccntChanged = 3,  // of an item that is either bought or sold
    itemCostChanged = 4,       // of goods sold: memorized transactions don't have it
};

// Puts the new account in the place of the old one in the lines that name the item. Only while
// nobody else has the company file open; all lines change, or none and the status has failed.
Util::Status ItemReplaceAccnt(const ElementRef& item, const ElementRef& newAccnt,
                              const ElementRef& oldAccnt, ItemAccntChangedTag change,
                              bool onlyMemorized);
