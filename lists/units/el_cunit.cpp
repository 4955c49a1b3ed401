// Units of measure. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription unitList{
    .type = OvEnumerations::EL_UNIT,
    .name = "Units",
    .table = "units",
    .id = 65,
    .rowSize = 200,
    .nameLength = 31,
    .records = 50,
    .procedure = EmptyListProc,
};
