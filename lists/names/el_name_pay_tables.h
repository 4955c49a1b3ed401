// The tables of an employee's payroll items: the earnings with their rates, and the additions,
// deductions and company contributions. The first two serve the employee's form, and the form of
// the template for new employees, whose data are an EmpType.
//
// The columns have the ids 1 (the item), 2 (its rate or amount) and 3 (its limit).
#pragma once

#include "platform/formsmith/table.h"

class CCPayItem;
class CPayrollEmployee;
struct EmpType;

inline constexpr short employeeTemplateForm = 29050;
enum PayTableColumn : short { payItemColumn = 1, payAmountColumn, payLimitColumn };

std::int64_t OVHourlyItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                   std::int64_t lData2);
std::int64_t OVPayItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                std::int64_t lData2);
// The earnings, which are only shown.
std::int64_t HRCurrentCompTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                    std::int64_t lData2);

// Overtime is paid at a multiple of the nearest regular hourly rate above it. This makes the next
// overtime rates below a changed row follow, in the data or in the employee, whichever isn't null.
// True when a rate has changed.
bool UpdateOvertimeLinks(EmpType* payroll, CPayrollEmployee* employee, int row);
// Says which of several regular rates an overtime rate was taken from.
void ShowMultiOTRateWarning(const BalType& rate, const char* regularItem, const char* overtimeItem);
// A commission may be a percentage, and an hourly rate may have fractions of a cent.
void SetHourlyRateColumnFormat(const CCPayItem& item, TeskTableTag* table);

// An unusual rate is asked about once for each item, until it is another employee's turn.
void ForgetRateWarnings();
