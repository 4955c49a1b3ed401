// The windows in which an employee's taxes, time off and bank accounts are edited, over the
// employee's form. The caller has that form's lock. OK puts what was entered into the form's
// employee, with which it is saved.
#pragma once

class FormWinTag;

enum EmployeeTaxPage : short { federalTaxesPage = 0, stateTaxesPage = 1, localTaxesPage = 2 };

void OVPEditEmpTaxes(FormWinTag* form, EmployeeTaxPage page);
void OVPEditEmpSickVac(FormWinTag* form);
void OVPEditEmpDirectDeposit(FormWinTag* form);
