// Billing rate levels. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription billingRateLevelList{
    .type = OvEnumerations::EL_BILLING_RATE_LEVEL,
    .name = "BillingRateLevels",
    .table = "billing_rate_levels",
    .id = 62,
    .rowSize = 80,
    .nameLength = 31,
    .records = 20,
    .procedure = EmptyListProc,
};
