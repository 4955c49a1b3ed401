/*
 * Finds, changes, compares and merges payroll items in pay data. Items sit in three tables, for
 * earnings, custom items and local taxes, and the last keeps its rate and limit as text, so Put
 * and Get convert at that border while the rest works with amounts. The functions change the pay
 * data they are given in place; storing them is left to the caller. Merging relies on the lookup
 * and removal helpers and checks for room before it changes anything.
 */
#include "platform/wageworks/employee_pay_items.h"

#include <algorithm>

#include "platform/basekit/bal_math.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"

namespace {

// The entry of a local tax keeps its values as texts, without the sign that says who pays it: that
// follows from the item.
enum LocalValue { localRate = 0, localLimit = 1 };

void Put(CEmpLocalPayItem& entry, LocalValue which, const BalType& amount) {
    // copy adds no terminating zero, so the field is zeroed first and its last byte is never
    // written. This also clears what a longer, older text would leave behind.
    std::ranges::fill(entry.misc[which], '\0');
    Money2Str(BalAbs(amount), moneyForFiles).copy(entry.misc[which], sizeof entry.misc[which] - 1);
}

// Older files have the sign in some of them.
BalType Get(const CEmpLocalPayItem& entry, LocalValue which) {
    const std::string text = entry.misc[which];
    const CurrencyFormat stored;
    BalType value;
    // A percent sign decides the kind at once. Otherwise the text is tried as a plain amount and,
    // if that fails, as a quantity.
    if (text.ends_with('%')) {
        stored.ReadText(text.c_str(), BalType::percentage, value);
    } else if (!stored.ReadText(text.c_str(), 0, value)) {
        stored.ReadText(text.c_str(), BalType::quantity, value);
    }
    // Drops a sign found in the text, so that callers get the same value with or without it.
    return BalAbs(value);
}

// Gives the first entry of the item, or null. It points into the vector, so adding or removing
// entries there can invalidate it.
template <class Entry>
Entry* Find(std::vector<Entry>& entries, int item) {
    const int index = FindPayItem(entries, item);
    return index < 0 ? nullptr : &entries[index];
}

template <class Entry>
void Remove(std::vector<Entry>& entries, int item) {
    std::erase_if(entries, [=](const Entry& entry) { return entry.payItem == item; });
}

// The item's entries in all three tables.
std::vector<CEmpPayItem> GetEntries(const EmpType& payroll, int item) {
    std::vector<CEmpPayItem> entries;
    for (const auto* table : {&payroll.earnings, &payroll.customItems}) {
        std::ranges::copy_if(*table, std::back_inserter(entries),
                             [=](const CEmpPayItem& entry) { return entry.payItem == item; });
    }
    // Local taxes are converted to the form of the other tables, so that HasBothOnOtherTerms can
    // compare entries of any of them.
    for (const CEmpLocalPayItem& entry : payroll.localItems) {
        if (entry.payItem == item) {
            entries.push_back({item, Get(entry, localRate), Get(entry, localLimit)});
        }
    }
    return entries;
}

// The two items must differ: with equal numbers the first line would erase the entries it had just
// found. The caller sees to that.
void MergeAmong(std::vector<CEmpPayItem>& entries, int merged, int target, const BalType& amount,
                const BalType& limit) {
    if (Find(entries, target)) return Remove(entries, merged);
    // Goes through all rows of the merged item. Each pass renames the row it found, so the next
    // search moves on and the loop ends.
    while (CEmpPayItem* entry = Find(entries, merged)) {
        entry->payItem = target;
        if (entry->amount.IsBlank()) entry->amount = amount;
        if (entry->limit.IsBlank()) entry->limit = limit;
    }
}

}  // namespace

bool PayItemInUse(const EmpType& payroll, const PayItemKey& item) {
    switch (item.place) {
        case PayItemKey::earnings:
            return FindPayItem(payroll.earnings, item.recNum) >= 0;
        case PayItemKey::otherItems:
            return FindPayItem(payroll.customItems, item.recNum) >= 0;
        case PayItemKey::localTaxes:
            return FindPayItem(payroll.localItems, item.recNum) >= 0;
        case PayItemKey::stateLived:
            // State 0 is never in use; without this test it would match an employee who has no
            // state. The record number plays no part here.
            return item.state != 0 && item.state == payroll.stateLived;
        case PayItemKey::stateWorked:
            return item.state != 0 && item.state == payroll.stateWorked;
        default:
            return false;
    }
}

bool OVPEmpHasBeenReleased(const EmpType& payroll) {
    // A release date still to come doesn't count yet, and an unset one is ruled out before the
    // comparison.
    return payroll.releaseDate.IsSet() && payroll.releaseDate <= GetSystemDate();
}

void SetEarningsRate(EmpType& payroll, int item, const BalType& rate) {
    for (CEmpPayItem& entry : payroll.earnings) {
        if (entry.payItem == item) entry.amount = rate;
    }
}
void SetCustomItemRate(EmpType& payroll, int item, const BalType& rate) {
    // Changes the first entry only, while SetEarningsRate goes through all rows.
    if (CEmpPayItem* entry = Find(payroll.customItems, item)) entry->amount = rate;
}
void SetCustomItemLimit(EmpType& payroll, int item, const BalType& limit) {
    if (CEmpPayItem* entry = Find(payroll.customItems, item)) entry->limit = limit;
}
void SetLocalItemRate(EmpType& payroll, int item, const BalType& rate) {
    if (CEmpLocalPayItem* entry = Find(payroll.localItems, item)) Put(*entry, localRate, rate);
}
void SetLocalItemLimit(EmpType& payroll, int item, const BalType& limit) {
    if (CEmpLocalPayItem* entry = Find(payroll.localItems, item)) Put(*entry, localLimit, limit);
}

void PutLocalItemRate(CEmpLocalPayItem& entry, const BalType& rate) { Put(entry, localRate, rate); }

BalType GetLocalItemRate(const CEmpLocalPayItem& entry) { return Get(entry, localRate); }

bool HasBothOnOtherTerms(const EmpType& payroll, int item, int other) {
    const std::vector<CEmpPayItem> others = GetEntries(payroll, other);
    // One differing pair is enough: rows at 10 and 12 against another item at 10 give true because
    // of the 12. Signs are ignored, so -5 and 5 are equal. If either item is absent, the result is
    // false.
    return std::ranges::any_of(GetEntries(payroll, item), [&](const CEmpPayItem& one) {
        return std::ranges::any_of(others, [&](const CEmpPayItem& another) {
            return BalAbs(one.amount) != BalAbs(another.amount) ||
                   BalAbs(one.limit) != BalAbs(another.limit);
        });
    });
}

bool MergePayItemInEmpOrTemplate(EmpType& payroll, const PayItemKey& merged,
                                 const PayItemKey& target, const BalType& amount,
                                 const BalType& limit) {
    // Nothing to merge counts as success.
    if (merged.recNum == target.recNum || !PayItemInUse(payroll, merged)) return true;
    // Both tables are treated alike; one without the merged item stays unchanged.
    if (target.place != PayItemKey::localTaxes) {
        MergeAmong(payroll.earnings, merged.recNum, target.recNum, amount, limit);
        MergeAmong(payroll.customItems, merged.recNum, target.recNum, amount, limit);
        return true;
    }
    if (!Find(payroll.localItems, target.recNum)) {
        CEmpLocalPayItem* entry = Find(payroll.localItems, merged.recNum);
        if (!entry) {
            // The only way to fail, and it comes before the first change. An entry for the merged
            // item would have been reused and needs no room.
            if (std::ssize(payroll.localItems) >= EmpType::mostLocalItems) return false;
            entry = &payroll.localItems.emplace_back();
            // The merged item can come from the custom items, whose rate and limit then move into
            // the new entry as text.
            if (const CEmpPayItem* other = Find(payroll.customItems, merged.recNum)) {
                Put(*entry, localRate, other->amount);
                Put(*entry, localLimit, other->limit);
            }
        }
        entry->payItem = target.recNum;
        entry->locality = target.locality;
        // An empty text means that the merged item brought no value, so the given one is filled
        // in.
        if (!*entry->misc[localRate]) Put(*entry, localRate, amount);
        if (!*entry->misc[localLimit]) Put(*entry, localLimit, limit);
    }
    // Clears what is left of the merged item. The entry taken over above has the target's number
    // by now and stays.
    Remove(payroll.customItems, merged.recNum);
    Remove(payroll.localItems, merged.recNum);
    return true;
}
