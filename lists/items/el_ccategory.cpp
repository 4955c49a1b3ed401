// Item categories. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription categoryList{
    .type = OvEnumerations::EL_CATEGORY,
    .name = "ItemCategories",
    .table = "item_categories",
    .id = 74,
    .rowSize = 48,
    .nameLength = 255,
    .records = 15,
    .procedure = EmptyListProc,
};
