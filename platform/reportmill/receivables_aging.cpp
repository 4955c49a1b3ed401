/*
 * Compares today with the first due date of a customer and makes a status or a text of the
 * difference in days. The date is read anew on each call; the shared object keeps nothing.
 */
#include "platform/reportmill/receivables_aging.h"

#include <optional>

#include "platform/entrymill/name_figures.h"
#include "platform/toolbench/dates.h"

namespace {

// Negative before that day.
std::optional<long> GetDaysSinceDue(const ElementRef& customer) {
    DateType32 due;
    const Util::Status status = ReadFirstDueDate(customer.GetRecNum(), due);
    status.LogFailure();
    // A failed read is only logged; to the callers it looks like a customer without a due date.
    if (status.Failed() || !due.IsSet()) return std::nullopt;
    return Date2JDate(GetSystemDate()) - Date2JDate(due);
}

}  // namespace

ARAgingTxn& ARAgingTxn::GetInstance() {
    static ARAgingTxn aging;
    return aging;
}

ARAgingTxn::OverdueStatus ARAgingTxn::GetOverdueStatus(const ElementRef& customer,
                                                       OverdueStatus otherwise) const {
    const std::optional<long> days = GetDaysSinceDue(customer);
    if (!days) return otherwise;
    // 1 day gives overdue, 0 to -7 give almostDue, and -8 gives notDue.
    return *days > 0 ? overdue : *days >= -almostDueDays ? almostDue : notDue;
}

std::string ARAgingTxn::GetOverdueDays(const ElementRef& customer, OverdueStatus) const {
    // No date counts as 0 days and so gives an empty text.
    const long days = GetDaysSinceDue(customer).value_or(0);
    return days > 0 ? std::to_string(days) : "";
}
