// What the rest of the application asks of the payroll item list as a whole.
#pragma once

#include "lists/payroll/el_cpitm.h"

class EdListInternalLockList;

// Those of the account, and of every payroll item with its accounts. What was taken stays in the
// list, also after a refusal.
bool AcquireAllPayrollInternalLocks(EdListInternalLockList* locks, const CAccnt& account,
                                    LockReturnInfoType* info);

// Whether a payroll item uses the account; the second one, for its liability. Without integrated
// payroll they say so themselves when `showMessages` is set, and clear it.
bool OVPayAccntInUse(const CAccnt& account, unsigned char* showMessages);
bool OVPayLiabAccntInUse(const CAccnt& account, unsigned char* showMessages);

// An item that every payroll has.
struct StartupPayItem {
    short name;  // an entry of PayItemStrings::defaultNames
    PayItemTypeType type;
    OvEnumerations::SpecialPayItemType special;
    bool futaCredit = false;
    // Record numbers; 0 stands for the payroll's own accounts.
    std::int32_t expenseAccount = 0, liabilityAccount = 0;
    bool basedOnQuantity = false;
    QtyHrsWorked quantityIsHrs = quantityIsNoHours;
};
// The federal taxes, and last the direct deposit.
extern StartupPayItem StartupPayItemTable[8];
void OVPayAccntsReset();
// Make what is missing of them. Without `create` only the accounts of payroll are made.
Util::Status SetStartupPayItem(bool create);
Util::Status SetStartupDDItem();

// Whether the state has a tax of the type, once a person has been offered to add it.
bool OVPMaybeAddNewItem(bool ask, PayItemTypeType type, const OvEnumerations::StateType* state,
                        const char* stateText);
// Lets a person add an item. Always true.
bool OVPPayItemWizard();
// Tells which of the payroll service's items lack the company's number. Always false.
bool OVPayItemsHaveStateID(bool);
// Who can't change the item is told why.
bool RewriteFUTA(bool credit);
// The filter's value; 0, after saying so, for a criterion that no longer exists.
std::int32_t PayItemConvertCrit(std::int32_t criterion);
// Not valid when the law has no item.
CCPayItem FindPayItemFromLaw(short law);
// Shows the page with examples of payroll items. Always true.
bool DoFastPIHelp();
// Mends what it can. Always false.
bool VerifyAllPayrollItems();
