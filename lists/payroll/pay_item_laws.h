// Which law of the tax tables a payroll item follows, and what that law says of its rate and its
// limit.
#pragma once

#include "lists/payroll/pay_item_types.h"
#include "platform/wageworks/tax_table.h"

namespace OvEnumerations {
enum PayItemRateInfo : std::int32_t {
    RATE_FROM_TABLE = 0,
    RATE_NOT_IN_TABLE = 1,
    RATE_AS_STORED = 2,
    RATE_WITHOUT_TABLES = 3,
};
}  // namespace OvEnumerations

// taxCategoryNone for what is no state tax.
TaxCategory TaxCategoryOf(PayItemTypeType stateTax);

// TaxLawID::none where there is none.
short GetPayItemTaxLaw(PayItemTypeType type, OvEnumerations::SpecialPayItemType special,
                       OvEnumerations::StateType state, short locality, bool futaCredit,
                       bool isEmployeeRec);
short FindTaxLawInTable(PayItemTypeType type, OvEnumerations::SpecialPayItemType special,
                        OvEnumerations::StateType state, short locality, bool futaCredit,
                        bool isEmployeeRec, DateType32 date);

// `rate` comes with the item's own, which a law that leaves the rate to the company keeps.
OvEnumerations::PayItemRateInfo GetPayItemRateFromTable(
    PayItemTypeType type, OvEnumerations::StateType state, short locality, bool isEmployeeRec,
    OvEnumerations::SpecialPayItemType special, bool futaCredit, BalType* rate, DateType32 date);
OvEnumerations::PayItemRateInfo GetPayItemLimitFromTable(
    PayItemTypeType type, OvEnumerations::StateType state, short locality, bool isEmployeeRec,
    OvEnumerations::SpecialPayItemType special, bool futaCredit, BalType* limit, DateType32 date);

// How many laws there are for a state tax or a locality. Each side gets the place of its law among
// them, or -1, and whether a company enters its rate. `isQuarterly` may be null.
int CheckTaxTable(PayItemTypeType type, OvEnumerations::StateType state, short locality,
                  std::int32_t* companyLaw, std::int32_t* employeeLaw, bool* companyEditable,
                  bool* employeeEditable, bool* isQuarterly);

// The same as one answer.
struct TaxSides {
    TaxSides(PayItemTypeType type, OvEnumerations::StateType state, short locality = 0);
    bool hasCompany, hasEmployee, companyEditable, employeeEditable, isQuarterly;
};

// Whether the tables have the tax for the state.
bool HasStateTax(PayItemTypeType type, OvEnumerations::StateType state);

// Quarters count from 0; the fifth one is the first of the next year.
DateType32 StartOfQuarter(int year, int quarter);
inline int QuarterOf(DateType32 date) { return (date.month - 1) / 3; }
void InitializeEndOfQuarterDates(DateType32 ends[4], DateType32 date);
