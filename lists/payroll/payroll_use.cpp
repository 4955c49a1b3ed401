/*
 * Answers whether an element of a payroll list must stay, and tells the user why if messages are
 * wanted. Payroll's own need and employees are checked before transactions, and a failed search
 * for employees counts as use, so doubt never allows deletion.
 */
#include "lists/payroll/payroll_use.h"

#include "frame/registry.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/list_references.h"

bool IsUsedInPayroll(CAbstractEdListElement& element, const PayrollUse& use, bool isNeeded,
                     bool showMessages) {
    std::vector<int> employees;
    if (isNeeded || GetNaming(*GetNameListPtr(), element, employees).Failed() ||
        !employees.empty()) {
        if (showMessages) WarnOfPayroll(isNeeded ? use.neededWarning : use.employeeWarning);
        return true;
    }
    if (!element.ElementHasTargets()) return false;
    if (!showMessages) return true;
    if (!element.GetIsHidden()) {
        // Hiding is an alternative to deleting, so the answer remains true even if the user
        // accepts it.
        OfferInsteadOfDeleting(element, use.transactions);
    } else if (OVActionMessageWithHelpO(GetOVWinInstance(), use.transactions.hideMessage,
                                        use.hideHelp) == use.transactions.hideAction) {
        element.UserActionHideInactive();
    }
    return true;
}
