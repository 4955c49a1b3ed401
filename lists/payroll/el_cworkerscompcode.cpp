// Workers' compensation codes. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription workersCompCodeList{
    .type = OvEnumerations::EL_WORKERS_COMP_CODE,
    .name = "WorkersCompCodes",
    .table = "workers_comp_codes",
    .id = 55,
    .rowSize = 112,
    .nameLength = 13,
    .records = 10,
    .procedure = EmptyListProc,
};
