// The pay data of all employees, for what a payroll item has to ask of them or do to them.
#pragma once

#include <functional>
#include <string>

#include "platform/basekit/status.h"
#include "platform/wageworks/employee_pay_items.h"

class CCPayItem;
class CName;

// In the order of the list, inactive ones too unless `onlyActive` says so.
bool AnyEmployee(const std::function<bool(const EmpType&)>& test, bool onlyActive = false);
bool AnyEmployeeUses(const PayItemKey& item);
int CountEmployees();
// Those who pass the test, each in a line of its own; only the first ones of many.
std::string NameEmployees(const std::function<bool(const EmpType&)>& test);

// Writes an employee whose data come out changed. `change` is tried on a copy first.
Util::Status ChangeEmployee(CName& name, const std::function<void(EmployeeData&)>& change);
// The same for the pay data of all employees, or of none.
Util::Status ChangeEmployees(const std::function<void(EmpType&)>& change);
// As ChangeEmployees, because the item has changed and a person wants them to follow. An undo of
// the item takes it back.
Util::Status LetEmployeesFollow(const CCPayItem& item, const std::function<void(EmpType&)>& change);
