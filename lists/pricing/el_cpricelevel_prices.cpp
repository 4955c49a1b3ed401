// What an item costs under a price level, and which levels there are for it.
#include "lists/currency/el_ccurrency.h"
#include "lists/items/el_citem.h"
#include "lists/pricing/bal_type_rounder.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/units/el_cunit.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/unit_conversions.h"

using namespace OvEnumerations;

namespace {

// An unknown base gives noPrice, which the caller takes as nothing to adjust. Only the custom
// price comes from the row; the others are read from the item.
BalType GetBase(const PriceLevelTableRow& row, MarkupType base) {
    const CItem item(row.ItemRecNum, featurePlain);
    if (base == MARKUP_STANDARD_PRICE) return item.GetSalesPrice();
    if (base == MARKUP_COST) return LevelPrices::GetCost(item);
    return base == MARKUP_CUSTOM_PRICE ? row.CustomPrice : noPrice;
}

}  // namespace

BalTypeRounder CPriceLevel::GetRounder() const {
    return {GetRoundingMethod(), GetRoundToAmount(), GetRoundingOffset()};
}

void CPriceLevel::MarkupPrice(BalType& price, const BalType& percentage,
                              const BalTypeRounder& rounder) const {
    price = rounder.Round(LevelPrices::Raise(price, percentage));
}

bool CPriceLevel::CalcPriceLevel(const CItem& item, BalType& price) const {
    // A price set for the item is final: it is neither converted between units, marked up nor
    // rounded.
    if (IsPerItem()) return !Result::Failed(GetItemPrice(item.GetRecNum(), price));
    // What is rounded is the price that people see: that of the unit in which the item is sold.
    const CUnit& units = item.GetUnitSet();
    // With the feature off, or without a unit set, the reference below gets record number 0
    // instead of a sales unit.
    const bool hasUnits = Preferences().GetUoMFeature() != 0 && units.IsValid();
    const ElementRef sold(EL_UNIT, hasUnits ? units.GetAreaUnit(UOM_AREA_SALES) : 0);
    // Converting there and back must enclose the rounding. Take an item at 1.00 that is sold in
    // cases of 12: the case costs 12.00, 10 percent less is 10.80, and if the rounder makes that
    // 11.00, the price returned is 11.00 / 12 for each.
    price = ConvertRateFromBaseUnitToRelatedUnit(price, sold);
    MarkupPrice(price, GetPLValue(), GetRounder());
    price = ConvertRateFromRelatedUnitToBaseUnit(price, sold);
    return true;
}

ResultCode CPriceLevel::AdjustAtRate(PriceLevelTableRow* row, MarkupType base,
                                     const BalType& percentage, const BalTypeRounder& rounder,
                                     float rate) const {
    // Works on a copy, so the row keeps its old price if the result turns out not to be
    // representable.
    BalType price = GetBase(*row, base);
    // A missing base must leave before the markup, which would treat the marker as an amount.
    if (LevelPrices::IsNone(price)) return Result::ok;
    MarkupPrice(price, percentage, rounder);
    // What was rounded stays in cents, and isn't rounded to a choice again.
    const bool isInCents = !(price.flags & BalType::quantity);
    // Conversion follows the markup and rounding, which happen in the currency of the base. A home
    // price of 10.00 raised by 10 percent is 11.00, and at a rate of 1.25 it becomes 8.80.
    price = LevelPrices::InForeignCurrency(price, rate);
    // The flag was read before the conversion, which can bring in finer fractions: 11.00 at a rate
    // of 1.3 is 8.4615..., and is brought back to 8.46.
    if (isInCents) price = Qnty2Bal(price);
    return ValidateAmount(price) ? row->SetCustomPrice(price) : ItemPriceResult::notRepresentable;
}

ResultCode CPriceLevel::AdjustPrice(PriceLevelTableRow* row, MarkupType base,
                                    const BalType& percentage, const BalTypeRounder& rounder) {
    // A rate of 1 keeps the price in the currency of its base.
    return AdjustAtRate(row, base, percentage, rounder, 1);
}

ResultCode CPriceLevel::AdjustCustomPrice(PriceLevelTableRow* row, MarkupType base,
                                          const BalType& percentage, const BalTypeRounder& rounder,
                                          const CCurrency& currency, PriceLevelTypeType type) {
    // A custom price is in the level's currency already.
    const bool isConverted = base != MARKUP_CUSTOM_PRICE && type == perItem;
    // The standard price and the cost are home amounts, so for a per-item level they are converted
    // at the current rate.
    return AdjustAtRate(row, base, percentage, rounder,
                        isConverted ? currency.GetCurrentRate() : 1);
}

// Changes the pending row; the overload that takes a record number goes to the stored prices
// instead.
ResultCode CPriceLevel::SetItemPrice(const CItem& item, const BalType& price) {
    return ChangePending(item, [&](PriceLevelTableRow* row) { return row->SetCustomPrice(price); });
}

ResultCode CPriceLevel::AdjustItemPrice(const CItem& item, MarkupType base,
                                        const BalType& percentage) {
    return ChangePending(item, [&](PriceLevelTableRow* row) {
        // The rounder is made from the level's rounding fields as they are at this moment.
        return AdjustPrice(row, base, percentage, GetRounder());
    });
}

void CPriceLevel::GetActivePriceLevels(const CItem& item,
                                       std::vector<std::unique_ptr<CPriceLevel>>& levels,
                                       const CCurrency& currency) {
    ItemPriceMgr prices(EL_PRICE_LEVEL);
    // Without the item's prices all levels are offered, and each shows that its price is unknown.
    const bool isKnown = prices.ReadFromDisk(item.GetRecNum());
    const bool hasCurrencies = UsesCurrencies();
    CPriceLevel level(featurePlain);
    // The iterator loads each level in turn into the one object declared above, so what the loop
    // reads from it changes with every step.
    EdListViewIter iter(level.GetList(), 0, withoutHidden, &level);
    for (bool more = iter.First(); more; more = iter.Next()) {
        // When currencies are in use, an invalid currency matches no level, which leaves only the
        // percentage levels.
        const bool isInCurrency =
            !hasCurrencies || (currency.IsValid() && level.GetCurrencyId() == currency.GetRecNum());
        const bool mayHavePrice = !isKnown || prices.Contains(level.GetRecNum());
        // A percentage level gives every item a price, so neither the stored prices nor the
        // currency can rule it out.
        if (!level.IsPerItem() || (mayHavePrice && isInCurrency)) {
            // Needs a copy of its own, because the next step of the iterator reuses the object.
            levels.push_back(std::make_unique<CPriceLevel>(level));
        }
    }
}
