// The payroll items in the pay data of an employee, or of the template for new employees.
#pragma once

#include "platform/wageworks/employee_data.h"

// How pay data know a payroll item: by its number in one of their lists, or by its state.
struct PayItemKey {
    enum Place { nowhere, earnings, otherItems, localTaxes, stateLived, stateWorked };
    Place place = nowhere;
    int recNum = 0;
    OvEnumerations::StateType state{};
    short locality = 0;
};

// The index of the item's entry; negative without one.
template <class Entry>
int FindPayItem(const std::vector<Entry>& entries, int recNum) {
    for (int index = 0; index < std::ssize(entries); ++index) {
        if (entries[index].payItem == recNum) return index;
    }
    return -1;
}

bool PayItemInUse(const EmpType& payroll, const PayItemKey& item);
// From the day of the release on.
bool OVPEmpHasBeenReleased(const EmpType& payroll);

// These do nothing to pay data without the item.
void SetCustomItemRate(EmpType& payroll, int item, const BalType& rate);
void SetCustomItemLimit(EmpType& payroll, int item, const BalType& limit);
void SetLocalItemRate(EmpType& payroll, int item, const BalType& rate);
void SetLocalItemLimit(EmpType& payroll, int item, const BalType& limit);
// Blank when the entry has none.
BalType GetLocalItemRate(const CEmpLocalPayItem& entry);

// Puts the target in the place of the merged item. An entry that the target has already stays as it
// is; where the merged one has no amount or limit, the target's own apply. False, and nothing is
// changed, when there is no room for one more local tax.
bool MergePayItemInEmpOrTemplate(EmpType& payroll, const PayItemKey& merged,
                                 const PayItemKey& target, const BalType& amount,
                                 const BalType& limit);
