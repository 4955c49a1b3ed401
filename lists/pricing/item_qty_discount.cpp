/*
 * Works out quantity discounts and converts them between price rules and the entries that an item
 * holds. On the way in, a query finds the rule numbers, ReadQtyDiscounts loads each rule, and
 * CreateData makes an entry of it. On the way out, entries are sorted by lower quantity, given
 * their upper ends, and written into rules by InitRule. The sign changes at this border: a rule
 * holds a negative percentage where the entry holds a positive one.
 */
#include "lists/pricing/item_qty_discount.h"

#include <algorithm>

#include "lists/items/el_citem.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/level_prices.h"
#include "lists/units/el_cunit.h"
#include "platform/basekit/bal_math.h"
#include "platform/basekit/ops.h"
#include "platform/queryforge/canned_query.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/currency_format.h"

// The price in cents is preferred only if it leads back to exactly the same percentage. With 15 %
// off 0.10 the exact result is 0.085; neither 0.08 nor 0.09 gives 15 % again, so 0.085 is kept.
BalType TakeOffQtyDiscount(const BalType& price, const BalType& discount) {
    const BalType exact = LevelPrices::Raise(price, BalNegate(discount));
    const BalType inCents = Qnty2Bal(exact);
    return GetQtyDiscount(price, inCents) == discount ? inCents : exact;
}

// From 20.00 to 15.00 is 5.00 of 20.00, so 25 %. A new price above the old one gives a negative
// discount.
BalType GetQtyDiscount(const BalType& price, const BalType& newPrice) {
    return BalScale(BalType_HUNDRED_PCT, BalSubtract(Bal2Qnty(price), newPrice), price);
}

// Item number and both ends of the range must be set before, as they go into the name. The number
// in parentheses is the list's file count plus one: 41 when the count is 40. The reference is to
// the entry's own name, which the next call overwrites.
const Util::TString& ItemQtyDiscountData::GenUniqueName() {
    m_name.Format("OV<%d%s%s>(%d)", m_recNum, Money2Str(m_low, moneyForFiles).c_str(),
                  Money2Str(m_high, moneyForFiles).c_str(),
                  GetPriceRuleListPtr()->GetFileCount() + 1);
    return m_name;
}

ItemQtyDiscountData QtyDiscountDataConverter::CreateData(const CPriceRule& rule) {
    ItemQtyDiscountData data(rule.GetRecNum());
    const BalType value = rule.GetPRValue();
    data.SetName(rule.GetName());
    data.SetUnitId(rule.GetUnitId());
    data.SetQtyLow(rule.GetQtyLow());
    data.SetQtyHigh(rule.GetQtyHigh());
    data.SetPRValue(value.IsPercentage() ? BalNegate(value) : BalType_ZERO_PCT);
    data.SetFromDate(rule.GetFromDate());
    return data;
}

ResultCode QtyDiscountDataConverter::InitRule(CPriceRule& rule, ItemQtyDiscountData& data,
                                              int itemRecNum) {
    // The entry now carries the item's number and no longer the rule's, which GenUniqueName below
    // relies on.
    data.SetItemRecNum(itemRecNum);
    BalType discount = data.GetPRValue();
    Bal2Percent(discount);
    // The list is built completely before the loop looks at it, so every setter runs even if an
    // earlier one fails. After a failure the rule may therefore be partly filled.
    for (const ResultCode result :
         {rule.SetName(data.GenUniqueName().c_str()), rule.SetType(PRICERULE_QUANTITY_DISCOUNT),
          rule.SetItemId(itemRecNum), rule.SetUnitId(data.GetUnitId()),
          rule.SetQtyLow(data.GetQtyLow()), rule.SetQtyHigh(data.GetQtyHigh()),
          rule.SetCalcMethod(CALC_FROM_BASE_PRICE), rule.SetPRValue(BalNegate(discount)),
          rule.SetToDate(PriceRuleFields::noEnd),
          // Without a first day of its own, a rule begins today.
          data.GetFromDate().IsSet() ? rule.SetFromDate(data.GetFromDate()) : Result::ok}) {
        if (Result::Failed(result)) return result;
    }
    return Result::ok;
}

// Entries with the same lower quantity keep their order.
void QtyDiscountDataConverter::SortItemQtyDiscountData(Entries& entries) {
    std::ranges::stable_sort(entries, {}, &ItemQtyDiscountData::GetQtyLow);
}

// Goes backwards and needs sorted entries. With lower ends 1, 10 and 50, the last range gets the
// highest quantity, the middle one ends at 50 and the first at 10.
void QtyDiscountDataConverter::SetItemQtyHighValues(Entries& entries) {
    BalType high = QntyCreate(BalType::positive, 99'999'999'999, 99'999);
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
        entry->SetQtyHigh(high);
        high = entry->GetQtyLow();
    }
}

void QtyDiscountDataConverter::UpdateQtyDiscountUOM(Entries& entries, int unitRecNum) {
    for (ItemQtyDiscountData& entry : entries) entry.SetUnitId(unitRecNum);
}

CUnit QtyDiscountDataConverter::GetBaseUnit(const CItem& item) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    const bool hasUnits = preferences && preferences->GetUoMFeature() != 0;
    // Record number 0 stands for no unit, and also serves when the preferences can't be had.
    return CUnit(hasUnits ? item.GetUnitSet().GetBaseRecNum() : 0, featurePlain);
}

Util::TString QtyDiscountDataConverter::GetUOMAbbrev(int unitRecNum) {
    // A unit that is no longer in the list gives an empty text.
    if (!EdListGetElementHeader(GetUnitListPtr(), unitRecNum)) return {};
    return CUnit(unitRecNum, featurePlain).GetAbbv();
}

ResultCode QuantityDiscountRuleFetcher::GetQuantityDiscountRulesForItem(int item,
                                                                        std::vector<int>& rules) {
    // With the feature off this is a success that adds nothing, so callers needn't treat it as an
    // error.
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->GetEnhancedPricing() ? GetStoredQtyDiscountRules(item, rules)
                                                            : Result::ok;
}

ResultCode GetStoredQtyDiscountRules(int item, std::vector<int>& rules) {
    const auto query =
        DQE::DQEFactory::GetDQECannedObject(nullptr, "GetPriceRulesQuantityDiscountRecordId");
    if (!Util::Ops::Verify(query != nullptr, "pDQE")) return Result::fail;
    query->SetParameter("itemId", std::to_string(item));
    if (!CItem::Succeeded(query->ExecuteQuery())) return Result::fail;
    // Numbers are added behind those already in the vector; a caller who wants only this item's
    // rules passes an empty one.
    for (const auto& row : query->GetResultSet()) rules.push_back(std::atoi(row.front().c_str()));
    return Result::ok;
}

bool ReadQtyDiscounts(const std::vector<int>& rules, QtyDiscountDataConverter::Entries& entries) {
    // The query also finds what another user has saved since the list was read.
    if (!rules.empty() && EdListRefreshList(GetPriceRuleListPtr()).Failed()) return false;
    // A failed refresh leaves the old entries alone. If a rule can't be read later on, the vector
    // holds just the ones before it, so it mustn't be used after false.
    entries.clear();
    for (const int recNum : rules) {
        const CPriceRule rule(recNum, featurePlain);
        if (rule.IsNotValid() || !rule.ReadFromDisk()) return false;
        entries.push_back(QtyDiscountDataConverter::CreateData(rule));
    }
    return true;
}
