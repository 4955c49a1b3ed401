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

// One of the three tables of pay data, which holds no more than `capacity` entries. The data
// outlive it.
template <class Entry, int capacity>
class CEmpItemTable {
  public:
    explicit CEmpItemTable(std::vector<Entry>& entries) : m_entries(entries) {}

    int GetCount() const { return static_cast<int>(m_entries.size()); }
    bool HasRoomFor(int more) const { return more <= capacity - GetCount(); }
    // A place that isn't in use holds an empty entry; null for what is no place.
    Entry* ItemAt(int index) {
        if (index < 0 || index >= capacity) return nullptr;
        m_unused.Reset();
        return index < GetCount() ? &m_entries[index] : &m_unused;
    }
    int FindPayItem(int recNum) const { return ::FindPayItem(m_entries, recNum); }
    // An empty one. False, and nothing is changed, without such a place or without room.
    bool InsertItem(int index) {
        if (index < 0 || index > GetCount() || !HasRoomFor(1)) return false;
        m_entries.emplace(m_entries.begin() + index);
        return true;
    }
    bool RemoveItem(int index) {
        if (index < 0 || index >= GetCount()) return false;
        m_entries.erase(m_entries.begin() + index);
        return true;
    }
    void Clear() { m_entries.clear(); }

  private:
    std::vector<Entry>& m_entries;
    Entry m_unused;
};
// Of the earnings, and of the additions, deductions and contributions.
using CEmpPayItemList = CEmpItemTable<CEmpPayItem, EmpType::mostPayItems>;
using CEmpLocalPayItemArray = CEmpItemTable<CEmpLocalPayItem, EmpType::mostLocalItems>;

bool PayItemInUse(const EmpType& payroll, const PayItemKey& item);
// From the day of the release on.
bool OVPEmpHasBeenReleased(const EmpType& payroll);

// These do nothing to pay data without the item. A local tax takes a rate of either sign and has it
// without one. Earnings can have the item in several rows.
void SetEarningsRate(EmpType& payroll, int item, const BalType& rate);
void SetCustomItemRate(EmpType& payroll, int item, const BalType& rate);
void SetCustomItemLimit(EmpType& payroll, int item, const BalType& limit);
void SetLocalItemRate(EmpType& payroll, int item, const BalType& rate);
void SetLocalItemLimit(EmpType& payroll, int item, const BalType& limit);
// Blank when the entry has none.
BalType GetLocalItemRate(const CEmpLocalPayItem& entry);
void PutLocalItemRate(CEmpLocalPayItem& entry, const BalType& rate);

// Whether the data have both items, at different rates or limits: if the two became one, one of
// these would be lost.
bool HasBothOnOtherTerms(const EmpType& payroll, int item, int other);
// Puts the target in the place of the merged item. An entry that the target has already stays as it
// is; where the merged one has no amount or limit, the target's own apply. False, and nothing is
// changed, when there is no room for one more local tax.
bool MergePayItemInEmpOrTemplate(EmpType& payroll, const PayItemKey& merged,
                                 const PayItemKey& target, const BalType& amount,
                                 const BalType& limit);
