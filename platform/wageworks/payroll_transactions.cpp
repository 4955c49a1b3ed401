/*
 * Sums a payroll item over an employee's paychecks, and builds adjustments of payroll liabilities.
 * An adjustment takes two steps: AddTargetForLiabAdjust for each item, then
 * FinishTransForLiabAdjust, which dates the lines present by then and saves the whole.
 */
#include "platform/wageworks/payroll_transactions.h"

#include "platform/queryforge/columns.h"
#include "platform/toolbench/dqe_wrapper.h"

BalType OVPayrollYTDGetLifetimeAmount(const ElementRef& item, const ElementRef& employee,
                                      DateType32 until) {
    constexpr BalType unknown{BalType::overflow, {}};
    DQEWrapper lines;
    lines.SetSelect(QueryColumn::line);
    // The query narrows by item alone; kind of transaction, day and employee are tested line by
    // line below.
    lines.SetStatement(QueryColumn::linePayItem, DQE::equal, item.GetRecNum());
    if (lines.DoQuery().Failed()) return unknown;
    // What the company pays stands there twice: as its expense, and as a liability.
    BalType expense, liability = BalCreate(BalType::positive, 0, 0);
    for (bool more = lines.First(); more; more = lines.Next()) {
        TargType line;
        if (!line.Read(lines.GetInteger(0))) return unknown;
        const MasterType header = line.GetMaster();
        const bool isPay =
            header.GetViewType() == TVIEW_PAYCHECK || header.GetViewType() == TVIEW_YTDADJUST;
        if (isPay && (until == NullDate || header.GetDate() <= until) &&
            line.GetNameAs(targEmployee) == employee) {
            // The two sums are kept apart so that nothing counts double: an expense of 50.00 with
            // a liability of 50.00 gives 50.00, not 100.00. An item without expense lines gives
            // its liability sum.
            BalAddPtr(line.GetMajorPayItem() ? &expense : &liability, line.GetAmount());
        }
    }
    // The loop ends on a failure too, and a partial sum must not pass for the whole.
    if (lines.GetStatus().Failed()) return unknown;
    return expense.IsZero() ? liability : expense;
}

void AddTargetForLiabAdjust(CTransaction& adjustment, const ElementRef& item,
                            const ElementRef& liabilityAccount, const BalType& amount,
                            const std::string& memo) {
    CTarget& line = adjustment.AddLine();
    line.SetPayItem(item);
    line.SetAccnt(liabilityAccount);
    line.SetAmount(amount);
    line.SetStrMemo(memo);
    // Header and line name the same account, so what one side takes the other gives back.
    adjustment.GetHeader().SetAccnt(liabilityAccount);
}

Util::Status FinishTransForLiabAdjust(CTransaction& adjustment, DateType32 date,
                                      DateType32 payPeriodEnd) {
    adjustment.SetDate(date);
    for (int line = 0; line < adjustment.GetLineCount(); ++line) {
        adjustment.GetLine(line).SetThroughDate(payPeriodEnd);
    }
    adjustment.Recalculate();
    return adjustment.Save();
}
