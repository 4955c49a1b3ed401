// The log of changes to the lists. The list is known by name and has no elements yet.
#include "frame/empty_list.h"
#include "frame/registry.h"

constinit const ListDescription listReviewList{
    .type = OvEnumerations::EL_LIST_REVIEW,
    .name = "ListReview",
    .table = "list_review",
    .id = 70,
    .rowSize = 4528,
    .nameLength = 63,
    .records = 200,
    .procedure = EmptyListProc,
};
