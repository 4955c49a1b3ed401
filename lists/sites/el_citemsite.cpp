// The quantities of items at each site. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription itemSiteList{
    .type = OvEnumerations::EL_ITEM_SITE,
    .name = "ItemSites",
    .table = "item_sites",
    .id = 72,
    .rowSize = 272,
    .nameLength = 62,
    .records = 200,
    .procedure = EmptyListProc,
};
