// Registers every list with the engine, from the description that the list gives in its own folder.
#include "frame/registry.h"

#include "lists/jobs/job_type_list.h"

// The descriptors live as long as the process.
#define REGISTER_LIST(Name, description)                              \
    static EdListTag& registered##Name = *new EdListTag(description); \
    EdListTag* Get##Name##ListPtr() { return &registered##Name; }     \
    EdListTag& Get##Name##ListRef() { return registered##Name; }
FOR_EACH_LIST(REGISTER_LIST)
// These declare themselves in headers of their own, so that adding one compiles little else.
REGISTER_LIST(JobType, jobTypeList)
