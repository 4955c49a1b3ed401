#include "lists/payroll/followed_pay.h"

#include <algorithm>

#include "lists/names/el_cname.h"
#include "lists/payroll/pay_item_employees.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/undo.h"

namespace {

// What one entry gets back may be what another one has now.
template <class Entry>
void GiveBack(std::vector<Entry>& entries, const std::vector<Entry>& before,
              const std::vector<Entry>& after) {
    const std::vector<Entry> now = entries;
    for (std::size_t row = 0; row < before.size(); ++row) {
        const auto found = std::ranges::find(now, after[row]);
        if (found != now.end()) entries[found - now.begin()] = before[row];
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
