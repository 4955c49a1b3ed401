// The list of job types belongs to the application's library for jobs, which registers it beside
// the lists of this one. Callers find it by its name, "JobTypes".
#pragma once

#include "platform/rollbook/list.h"

namespace OvEnumerations {
inline constexpr EdListTypeType EL_JOB_TYPE{12};
}

extern const ListDescription jobTypeList;
EdListTag* GetJobTypeListPtr();
