/*
 * Records how employees' pay changed when they followed a payroll item, and reverses it when an
 * undo restores that item. Notices of followed changes fill a list of before and after data. The
 * save of the restored item then goes through that list and edits each employee by way of
 * ChangeEmployee. A value is put back only where it still equals what following had made of it.
 */
#include "lists/payroll/followed_pay.h"

#include <map>

#include "lists/names/el_cname.h"
#include "lists/payroll/pay_item_employees.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/undo.h"

namespace {

// Several entries can have the same item, and are told apart by their order.
template <class Entry>
void GiveBack(std::vector<Entry>& entries, const std::vector<Entry>& before,
              const std::vector<Entry>& after) {
    std::map<int, std::size_t> next;  // where the next entry of each item may stand
    for (std::size_t row = 0; row < before.size(); ++row) {
        // Rows of `before` and `after` are matched by position, so both must list the same entries
        // in the same order.
        const int item = before[row].payItem;
        std::size_t& at = next[item];
        while (at < entries.size() && entries[at].payItem != item) ++at;
        // The entry has been removed since, so there is nothing to give back.
        if (at == entries.size()) continue;
        if (entries[at] == after[row]) entries[at] = before[row];
        // Steps on even if the entry was left alone; otherwise the second entry of an item would
        // be compared with the first one's place.
        ++at;
    }
}

}  // namespace

void FollowedPay::OnNotify(const CNotifyDataPayFollowed* followed) {
    if (followed->m_payItem == m_payItem) {
        // Copies the data, since the notice only refers to them.
        m_changes.push_back({followed->m_employee, followed->m_before, followed->m_after});
    }
}

void FollowedPay::OnNotify(const CNotifyDataEdListElementSaving* save) {
    if (!EdListIsRestored(*save->m_element) || ElementRef(*save->m_element) != m_payItem) return;
    for (const auto& [employee, before, after] : m_changes) {
        CName name(employee, featurePlain);
        if (name.IsGone()) continue;
        FailSaveOn(ChangeEmployee(name, [&](EmployeeData& data) {
            GiveBack(data.payroll->earnings, before.payroll->earnings, after.payroll->earnings);
            GiveBack(data.payroll->customItems, before.payroll->customItems,
                     after.payroll->customItems);
            GiveBack(data.payroll->localItems, before.payroll->localItems,
                     after.payroll->localItems);
            if (data.histComp == after.histComp) data.histComp = before.histComp;
            if (data.hr->compEffectiveDate == after.hr->compEffectiveDate) {
                data.hr->compEffectiveDate = before.hr->compEffectiveDate;
            }
        }));
    }
}
