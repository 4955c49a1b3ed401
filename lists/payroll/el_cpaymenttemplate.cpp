// The templates by which payroll liabilities are paid. The list is known by name and has no
// elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription paymentTemplateList{
    .type = OvEnumerations::EL_PAYMENT_TEMPLATE,
    .name = "PaymentTemplates",
    .table = "payment_templates",
    .id = 63,
    .rowSize = 96,
    .nameLength = 50,
    .records = 25,
    .procedure = EmptyListProc,
};
