#include "lists/payroll/followed_pay.h"

#include <algorithm>

#include "lists/names/el_cname.h"
#include "lists/payroll/pay_item_employees.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/undo.h"

namespace {

// Entries that were different before may be alike after it, so each takes one of them.
template <class Entry>
void GiveBack(std::vector<Entry>& entries, const std::vector<Entry>& before,
              const std::vector<Entry>& after) {
    std::vector<Entry*> left;
    for (Entry& entry : entries) left.push_back(&entry);
    for (std::size_t row = 0; row < before.size(); ++row) {
        const auto found =
            std::ranges::find_if(left, [&](const Entry* entry) { return *entry == after[row]; });
        if (found == left.end()) continue;
        **found = before[row];
        left.erase(found);
    }
}

}  // namespace

void FollowedPay::OnNotify(const CNotifyDataPayFollowed* followed) {
    if (followed->m_payItem == m_payItem) {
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
