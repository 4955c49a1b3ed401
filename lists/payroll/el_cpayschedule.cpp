// Pay schedules. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription payScheduleList{
    .type = OvEnumerations::EL_PAY_SCHEDULE,
    .name = "PaySchedules",
    .table = "pay_schedules",
    .id = 66,
    .rowSize = 104,
    .nameLength = 31,
    .records = 10,
    .procedure = EmptyListProc,
};
