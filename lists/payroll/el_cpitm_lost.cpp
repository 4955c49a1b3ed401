// What a payroll item becomes that a repair of the company file brings back. People can't change
// its type, but they can merge it with the right item (CCPayItem::CanMerge).
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/pay_item_employees.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/queryforge/columns.h"
#include "platform/toolbench/dqe_wrapper.h"

namespace {

// Only then the item has lines for its expense beside those for its liability.
bool IsPaidToOthersByCompany(const CCPayItem& item) {
    DQEWrapper lines;
    lines.SetSelect(QueryColumn::line);
    lines.SetTrans(DQE::withMemorized);
    lines.SetStatement(QueryColumn::linePayItem, DQE::equal, item.GetRecNum());
    if (lines.DoQuery().Failed()) return false;
    bool hasExpense = false, hasLiability = false;
    for (bool more = lines.First(); more && !(hasExpense && hasLiability); more = lines.Next()) {
        if (TargType line; line.Read(lines.GetInteger(0))) {
            (line.GetMajorPayItem() ? hasExpense : hasLiability) = true;
        }
    }
    return hasExpense && hasLiability;
}

// Each table of the pay data has its own types. False while an entry without an amount leaves the
// exact one open.
bool TellType(const EmpType& payroll, int recNum, bool isPaidToOthers, PayItemFields& lost) {
    if (const int tax = FindPayItem(payroll.localItems, recNum); tax >= 0) {
        lost.type = PAYITEM_OTHER_TAX;
        // An entry that no form has saved yet has no law.
        const std::int16_t law = payroll.localItems[tax].locality;
        lost.locality = law != 0 ? law : userDefinedLocality;
        lost.isEmployeeRec = !isPaidToOthers;
        return true;
    }
    if (const int pay = FindPayItem(payroll.earnings, recNum); pay >= 0) {
        // The employee's salary is the amount of the entry that is one.
        const BalType& amount = payroll.earnings[pay].amount;
        const bool isSalary = amount.IsNonZero() && amount == payroll.salary;
        lost.type = isSalary ? PAYITEM_SALARY : PAYITEM_HOURLY_WAGE;
        return amount.IsNonZero();
    }
    const int other = FindPayItem(payroll.customItems, recNum);
    if (other < 0 || isPaidToOthers) return false;
    const BalType& amount = payroll.customItems[other].amount;
    lost.type = amount.IsNegative() ? PAYITEM_DEDUCTION : PAYITEM_ADDITION;
    return amount.IsNonZero();
}

}  // namespace

void CCPayItem::InitRebuildRecord() {
    Record* record = IsNotNew() ? Writable() : nullptr;
    if (!record) return;
    const bool isPaidToOthers = IsPaidToOthersByCompany(*this);
    if (isPaidToOthers) record->type = PAYITEM_COMPANY_CONTRIBUTION;
    const auto tell = [&](const EmpType& payroll) {
        return TellType(payroll, GetRecNum(), isPaidToOthers, *record);
    };
    if (!AnyEmployee(tell)) {
        EmpType ofNewEmployees;
        PrefGetPrefHandleRef()->CopyFromEmpTemplate(ofNewEmployees);
        tell(ofNewEmployees);
    }
    // The rest is as in a new item for which a person has chosen the type.
    record->Normalize(true, true, false, true);
}
