// How late a customer is with paying: it goes by the unpaid invoice that is due first.
#pragma once

#include <string>

#include "platform/rollbook/element_ref.h"

class ARAgingTxn {
  public:
    enum OverdueStatus : int { overdue = 0, almostDue = 1, notDue = 2 };
    static constexpr int almostDueDays = 7;

    static ARAgingTxn& GetInstance();

    // `otherwise` is the status of a customer without unpaid invoices, or whose can't be read.
    OverdueStatus GetOverdueStatus(const ElementRef& customer, OverdueStatus otherwise) const;
    // Empty for one that isn't overdue.
    std::string GetOverdueDays(const ElementRef& customer, OverdueStatus otherwise) const;
};
