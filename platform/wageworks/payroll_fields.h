// What payroll knows of an employee, as a further component of the employees' dictionary. The
// fields have values only for a user who may see payroll data.
#pragma once

class EdListTag;

namespace PayrollField {
inline constexpr int dictionary = 5, component = 2;
enum : short { hireDate = 1, releaseDate, salary, stateLived, stateWorked };
}  // namespace PayrollField

// Unless it is registered already.
void PayrollRegisterComponent(EdListTag* names);
