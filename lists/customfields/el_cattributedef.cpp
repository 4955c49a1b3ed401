// The definitions of custom fields. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription attributeDefList{
    .type = OvEnumerations::EL_ATTRIBUTE_DEF,
    .name = "CustomFields",
    .table = "custom_fields",
    .id = 49,
    .rowSize = 160,
    .nameLength = 31,
    .records = 25,
    .procedure = EmptyListProc,
};
