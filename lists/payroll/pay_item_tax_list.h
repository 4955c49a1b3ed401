// The taxes whose wages an addition, a deduction or a contribution raises or lowers. They are
// stored with the item, and written at once, whoever edits its other fields meanwhile.
#pragma once

#include <vector>

#include "lists/payroll/el_cpitm.h"

class IDBManager;
struct PayItemDepType;

class PayItemTaxListHdrType {
  public:
    PayItemTaxListHdrType() = default;
    explicit PayItemTaxListHdrType(const CCPayItem& owner) : m_owner(owner.GetRecNum()) {}
    void SetRecNum(int owner) { m_owner = owner; }

    // False, and the list is empty, for an item that affects no tax or can't be read.
    bool Read();
    // On failure CCPayItem::LastFailure says why.
    [[nodiscard]] bool Write() const;
    [[nodiscard]] bool Delete() const { return PayItemTaxListHdrType(m_owner).Write(); }
    [[nodiscard]] bool ClearList();

    // -1 for a tax that it doesn't have.
    int Find(const CCPayItem& tax) const;
    // These read, change and write the list. False too when there is nothing to do.
    [[nodiscard]] bool AddToList(const CCPayItem& tax);
    [[nodiscard]] bool RemoveFromList(const CCPayItem& tax);
    // The same, but false only when the list isn't as wanted afterwards.
    [[nodiscard]] bool SetInList(const CCPayItem& tax, bool isIn);
    // The caller writes the list.
    void Merge(const CCPayItem& survivor, const CCPayItem& mergedAway);

    bool FindSpecialTypeInTaxlist(OvEnumerations::SpecialPayItemType kind);
    bool HasOnServiceTax() const;
    // Checks the entries that the stored list has; and stores those that are checked.
    void GetEditList(PayItemDepType* entries, short count);
    [[nodiscard]] bool SetEditList(const PayItemDepType* entries, short count);
    // Stores the taxes that a mask of the oldest files stands for.
    [[nodiscard]] bool AddAllTaxes(const CCPayItem& owner, short mask);

    // Also while an older file keeps the list apart from its item.
    static short GetPayItemListCount(int owner);
    // Gives those lists of the files before version 550 to their items, which have to be loaded.
    static bool UpdatePayItemTaxListHdrType(int version, UpdateInfoTag* info, IDBManager* file);
    // The same whatever the version.
    static Util::Status TakeOverOldLists(IDBManager& file);

  private:
    explicit PayItemTaxListHdrType(int owner) : m_owner(owner) {}
    bool TryToRead();
    void RemoveAt(int index);

    int m_owner = 0;
    std::vector<int> m_taxes;
};

// Among the records of older files, by their items. Each is a count and this kind in 16 bits each,
// then the record numbers of the item and of its taxes in 32 bits each.
inline constexpr int oldTaxLists = -32;
