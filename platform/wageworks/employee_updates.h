// What payroll tells of employees when it records their transactions.
#pragma once

class CAbstractEdListElement;

// A paycheck or an adjustment has changed the employee's data, such as the hours of time off.
struct CNotifyEmployeeUpdatedByTxn {
    const CAbstractEdListElement* m_employee;
};
