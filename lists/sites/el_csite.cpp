// Inventory sites. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"
#include "lists/sites/availability_button.h"

constinit const ListDescription siteList{
    .type = OvEnumerations::EL_SITE,
    .name = "Sites",
    .table = "sites",
    .id = 71,
    .rowSize = 240,
    .nameLength = 31,
    .records = 200,
    .procedure = EmptyListProc,
    .startUp = LoadAvailabilityButtonBitmap,
    .shutDown = FreeAvailabilityButtonBitmap,
};
