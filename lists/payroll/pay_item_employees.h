// The pay data of all employees, for what a payroll item has to ask of them or do to them.
#pragma once

#include <functional>

#include "platform/basekit/status.h"
#include "platform/wageworks/employee_pay_items.h"

// In the order of the list, inactive ones too unless `onlyActive` says so.
bool AnyEmployee(const std::function<bool(const EmpType&)>& test, bool onlyActive = false);
bool AnyEmployeeUses(const PayItemKey& item);
int CountEmployees();
// Writes those whose pay data come out changed: all of them, or none.
Util::Status ChangeEmployees(const std::function<void(EmpType&)>& change);
