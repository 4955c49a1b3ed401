// Memorized reports. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription memRptList{
    .type = OvEnumerations::EL_MEMRPT,
    .name = "MemorizedReports",
    .table = "memorized_reports",
    .id = 12,
    .rowSize = 128,
    .nameLength = 79,
    .records = 35,
    .procedure = EmptyListProc,
};
