// An item's quantity discounts: from some quantity on, its price is lower by a percentage. Each is
// stored as a price rule. While the item is edited they are entries that the item holds, and saving
// it turns them into rules again.
#pragma once

#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/result.h"
#include "platform/basekit/tstring.h"

class CItem;
class CPriceRule;
class CUnit;
struct ItemQtyDiscountRow;

class ItemQtyDiscountData {
  public:
    ItemQtyDiscountData() = default;
    explicit ItemQtyDiscountData(int recNum) : m_recNum(recNum) {}

    // Of the rule, while the entry only mirrors one that was read.
    int GetItemRecNum() const { return m_recNum; }
    ResultCode SetItemRecNum(int recNum) { return Store(m_recNum, recNum); }
    const Util::TString& GetName() const { return m_name; }
    ResultCode SetName(const Util::TString& name) { return Store(m_name, name); }
    // A range ends where the next one begins, and only the last includes its upper end.
    BalType GetQtyLow() const { return m_low; }
    ResultCode SetQtyLow(const BalType& quantity) { return Store(m_low, quantity); }
    BalType GetQtyHigh() const { return m_high; }
    ResultCode SetQtyHigh(const BalType& quantity) { return Store(m_high, quantity); }
    // Positive for a lower price.
    BalType GetPRValue() const { return m_discount; }
    ResultCode SetPRValue(const BalType& discount) { return Store(m_discount, discount); }
    int GetUnitId() const { return m_unit; }
    ResultCode SetUnitId(int unit) { return Store(m_unit, unit); }
    DateType32 GetFromDate() const { return m_fromDate; }
    ResultCode SetFromDate(DateType32 date) { return Store(m_fromDate, date); }

    // Gives the entry a name for the next rule of the list.
    const Util::TString& GenUniqueName();

  private:
    template <class T>
    static ResultCode Store(T& member, const T& value) {
        member = value;
        return Result::ok;
    }

    int m_recNum = 0;
    Util::TString m_name;
    int m_unit = 0;
    BalType m_low, m_high, m_discount;
    DateType32 m_fromDate;
};

// The price that the discount leaves, in five decimals. Where a person has entered a new price,
// only its percentage is stored; it comes back as it was entered.
BalType TakeOffQtyDiscount(const BalType& price, const BalType& discount);
// What percentage the new price takes off.
BalType GetQtyDiscount(const BalType& price, const BalType& newPrice);

struct QtyDiscountDataConverter {
    using Entries = std::vector<ItemQtyDiscountData>;

    // A rule whose value is an amount gives a discount of 0 %.
    static ItemQtyDiscountData CreateData(const CPriceRule& rule);
    static ItemQtyDiscountData CreateData(const ItemQtyDiscountRow& row);
    static void InitRow(ItemQtyDiscountRow& row, const ItemQtyDiscountData& data);
    // Answers the first refusal of the rule.
    static ResultCode InitRule(CPriceRule& rule, ItemQtyDiscountData& data, int itemRecNum);

    // An entry has no rules of its own.
    static bool Validate(const ItemQtyDiscountData&) { return true; }
    static void SortItemQtyDiscountData(Entries& entries);
    // Lets the ranges of sorted entries follow each other, the last one without an end.
    static void SetItemQtyHighValues(Entries& entries);
    static void UpdateQtyDiscountUOM(Entries& entries, int unitRecNum);
    static void DiscardQtyDiscountDataRecords(Entries& entries) { entries.clear(); }

    // Not valid for an item without units, and while the company uses none.
    static CUnit GetBaseUnit(const CItem& item);
    static Util::TString GetUOMAbbrev(int unitRecNum);
};

struct QuantityDiscountRuleFetcher {
    // Appends their record numbers; none while the company doesn't use price rules.
    static ResultCode GetQuantityDiscountRulesForItem(int item, std::vector<int>& rules);
};

// Also those from a time when it did: they go with their item, and follow its unit.
ResultCode GetStoredQtyDiscountRules(int item, std::vector<int>& rules);
// All of them, or false.
bool ReadQtyDiscounts(const std::vector<int>& rules, QtyDiscountDataConverter::Entries& entries);
