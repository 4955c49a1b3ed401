// Files up to version 92 kept a copy of payroll's part of the employees' field dictionary.
#pragma once

#include "platform/rollbook/dictionary.h"

inline void ElEmpDictRemoveComponentFromDisk() {
    constexpr int employees = 5, ofPayroll = 2;
    ElDictRemoveComponentFromDisk(employees, ofPayroll, 0);
}
