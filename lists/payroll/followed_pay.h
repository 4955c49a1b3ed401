// What employees were paid of a payroll item before they followed a change of it, because a person
// has said so. It stands beside the copy of the item that an undo writes back.
#pragma once

#include <vector>

#include "platform/rollbook/element_ref.h"
#include "platform/rollbook/notifications.h"
#include "platform/wageworks/employee_data.h"

// Sent when an employee has followed, inside the transaction that does it.
struct CNotifyDataPayFollowed {
    ElementRef m_payItem;
    int m_employee;
    const EmployeeData &m_before, &m_after;
};

class FollowedPay final : CNotify<CNotifyDataPayFollowed>, CNotify<CNotifyDataEdListElementSaving> {
  public:
    // Hears of those who follow the item from now on.
    explicit FollowedPay(const ElementRef& payItem) : m_payItem(payItem) {}

  private:
    struct Change {
        int employee;
        EmployeeData before, after;
    };

    void OnNotify(const CNotifyDataPayFollowed* followed) override;
    // The save that writes the item back gives the employees their former pay, unless they have
    // got another one since.
    void OnNotify(const CNotifyDataEdListElementSaving* save) override;

    const ElementRef m_payItem;
    std::vector<Change> m_changes;
};
