// What an item costs under a price level, and which levels there are for it.
#include "lists/currency/el_ccurrency.h"
#include "lists/items/el_citem.h"
#include "lists/pricing/bal_type_rounder.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/basekit/bal_math.h"

using namespace OvEnumerations;

BalType BalTypeRounder::Round(const BalType& price) const {
    if (!IsRounding() || !ValidateAmount(price)) return price;
    const std::int64_t units = price.GetUnits(), step = m_roundTo.GetUnits();
    const std::int64_t above = (units % step + step) % step;
    const bool goesUp =
        m_method == ROUND_UP ? above > 0 : m_method == ROUND_NEAREST && above >= step - above;
    const BalType multiple = BalType::FromUnits(units - above, m_roundTo.flags & BalType::quantity);
    return BalAdd(goesUp ? BalAdd(multiple, m_roundTo) : multiple, m_offset);
}

BalTypeRounder CPriceLevel::GetRounder() const {
    return {GetRoundingMethod(), GetRoundToAmount(), GetRoundingOffset()};
}

void CPriceLevel::MarkupPrice(BalType& price, const BalType& percentage,
                              const BalTypeRounder& rounder) const {
    BalType change = percentage;
    Bal2Percent(change);
    price = BalScale(Bal2Qnty(price), BalAdd(BalType_HUNDRED_PCT, change), BalType_HUNDRED_PCT);
    if (!(price.flags & BalType::percentage)) price = rounder.Round(price);
}

bool CPriceLevel::CalcPriceLevel(const CItem& item, BalType& price) const {
    if (IsPerItem()) return !Result::Failed(GetItemPrice(item.GetRecNum(), price));
    MarkupPrice(price, GetPLValue(), GetRounder());
    return true;
}

void CPriceLevel::GetActivePriceLevels(const CItem& item,
                                       std::vector<std::unique_ptr<CPriceLevel>>& levels,
                                       const CCurrency& currency) {
    ItemPriceMgr prices(EL_PRICE_LEVEL);
    prices.ReadFromDisk(item.GetRecNum());
    const bool hasCurrencies =
        PrefGetPrefHandleRef() && PrefGetPrefHandleRef()->GetUseMultiCurrency();
    CPriceLevel level(featurePlain);
    EdListViewIter iter(level.GetList(), 0, withoutHidden, &level);
    for (bool more = iter.First(); more; more = iter.Next()) {
        const bool isInCurrency =
            !hasCurrencies || (currency.IsValid() && level.GetCurrencyId() == currency.GetRecNum());
        if (!level.IsPerItem() || (prices.Contains(level.GetRecNum()) && isInCurrency)) {
            levels.push_back(std::make_unique<CPriceLevel>(level));
        }
    }
}
