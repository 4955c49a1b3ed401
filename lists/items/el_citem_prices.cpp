// What an item costs and is sold for: with and without tax, over its cost, and under the levels of
// customers and workers.
#include "lists/currency/el_ccurrency.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/items/el_citem_pending.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/bal_type_rounder.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/level_prices.h"
#include "lists/pricing/markup_calc.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/basekit/bal_math.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/sales_tax_calc.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;
using MarkupHelper::MarkupCalc;

namespace {

constexpr int rateIsLow = 1047;
constexpr int rateIsNoPercentage = 1907;

constexpr bool onSales = true, onPurchases = false;

// Has calculated the markup, in the form of the item's own.
MarkupCalc CalculatorOf(const CItem& item) {
    MarkupCalc calculator;
    calculator.Set_MarkupCalc_ItemMarkup(item.GetMarkup());
    calculator.Set_MarkupCalc_ItemCost(item.GetUnitCost());
    calculator.Set_MarkupCalc_ItemPrice(item.GetSalesPrice());
    return calculator;
}

// The same in the form that the item, or else the company, asks for.
MarkupCalc CalculatorOfChosenType(const CItem& item) {
    MarkupCalc calculator = CalculatorOf(item);
    calculator.Set_MarkupCalc_MarkupType(
        static_cast<MarkupCalc::MarkupTypePref>(item.GetCurrentMarkupType()));
    return calculator;
}

std::vector<std::unique_ptr<CPriceLevel>> ActiveLevels(const CItem& item,
                                                       const CCurrency& currency) {
    std::vector<std::unique_ptr<CPriceLevel>> levels;
    if (CItem::IsPriceLevelActiveForThisItemType(item.GetType())) {
        CPriceLevel::GetActivePriceLevels(item, levels, currency);
    }
    return levels;
}

}  // namespace

// -- With and without tax

// Older programs may have set only the net one.
BalType CItem::GetProperSalesPrice() const {
    if (!AreAmountsGross()) return GetSalesPrice();
    if (GetGrossSalesPrice().IsNonZero()) return GetGrossSalesPrice();
    return SalesTaxCalc::GrossAmtFromNetAmt(GetSalesPrice(), GetSalesTaxCode(), onSales);
}

BalType CItem::GetProperUnitCost() const {
    if (!AreAmountsGross()) return GetUnitCost();
    if (GetGrossUnitCost().IsNonZero()) return GetGrossUnitCost();
    return SalesTaxCalc::GrossAmtFromNetAmt(GetUnitCost(), GetPurchTaxCode(), onPurchases);
}

ResultCode CItem::SetProperSalesPrice(BalType price, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    MatchPrices();
    const ResultCode result =
        AreAmountsGross() ? SetGrossSalesPrice(price, sender) : SetSalesPrice(price, sender);
    if (Result::Failed(result)) return result;
    if (price.IsZero()) SetSalesPrice(price);
    RecalcSalesPrices();
    return result;
}

ResultCode CItem::SetProperUnitCost(BalType cost, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    MatchCosts();
    const ResultCode result =
        AreAmountsGross() ? SetGrossUnitCost(cost, sender) : SetUnitCost(cost, sender);
    if (Result::Failed(result)) return result;
    if (cost.IsZero() && !IsCostOverridden()) SetUnitCost(cost);
    RecalcUnitCosts();
    return result;
}

ResultCode CItem::SetNetAndGrossSalesPrice(BalType net) {
    const ResultCode result = SetSalesPrice(net);
    if (Result::Failed(result)) return result;
    return SetGrossSalesPrice(SalesTaxCalc::GrossAmtFromNetAmt(net, GetSalesTaxCode(), onSales));
}

ResultCode CItem::SetNetAndGrossUnitCost(BalType net) {
    const ResultCode result = SetUnitCost(net);
    if (Result::Failed(result)) return result;
    return SetGrossUnitCost(SalesTaxCalc::GrossAmtFromNetAmt(net, GetPurchTaxCode(), onPurchases));
}

CItem::TaxTwins CItem::GetPrices() const { return {GetSalesPrice(), GetGrossSalesPrice()}; }
CItem::TaxTwins CItem::GetCosts() const { return {GetUnitCost(), GetGrossUnitCost()}; }

CItem::TaxTwins CItem::Match(TaxTwins twins, bool leadsGross, const CSalesTaxCode& code,
                             bool isSale) {
    if (leadsGross) {
        twins.net = SalesTaxCalc::NetAmtFromGrossAmt(twins.gross, code, isSale);
    } else {
        twins.gross = SalesTaxCalc::GrossAmtFromNetAmt(twins.net, code, isSale);
    }
    return twins;
}

CItem::TaxTwins CItem::CalcPrices() const {
    const Entered entered = FindEntered(&CItem::GetPrices, m_edit.prices);
    const bool isGross = AreAmountsGross() && GetGrossSalesPrice().IsNonZero();
    const bool leadsGross = entered == onlyGross || (entered != onlyNet && isGross);
    return Match(GetPrices(), leadsGross, GetSalesTaxCode(), onSales);
}

// A cost that is the sum of the components' is a net one, however the others are entered.
CItem::TaxTwins CItem::CalcCosts() const {
    const Entered entered = FindEntered(&CItem::GetCosts, m_edit.costs);
    const bool isGross = AreAmountsGross() && GetGrossUnitCost().IsNonZero();
    const bool leadsGross =
        !IsCostOverridden() && (entered == onlyGross || (entered != onlyNet && isGross));
    return Match(GetCosts(), leadsGross, GetPurchTaxCode(), onPurchases);
}

void CItem::RecalcSalesPrices() {
    const TaxTwins now = GetPrices(), right = CalcPrices();
    if (right.net != now.net) SetSalesPrice(right.net);
    if (right.gross != now.gross) SetGrossSalesPrice(right.gross);
    m_edit.prices = GetPrices();
}

void CItem::RecalcUnitCosts() {
    const TaxTwins now = GetCosts(), right = CalcCosts();
    if (right.net != now.net) SetUnitCost(right.net);
    if (right.gross != now.gross) SetGrossUnitCost(right.gross);
    m_edit.costs = GetCosts();
}

// Calculated forth and back, they may differ in the last decimal. Older programs may have set only
// the net ones.
bool CItem::HasAmountsOfItsTaxes() const {
    const auto isRight = [](const TaxTwins& now, const TaxTwins& right) {
        const auto isClose = [](const BalType& a, const BalType& b) {
            return std::abs(BalSubtract(a, b).GetUnits()) <= 1;
        };
        return now.gross.IsZero() ||
               (isClose(now.net, right.net) && isClose(now.gross, right.gross));
    };
    return isRight(GetPrices(), CalcPrices()) && isRight(GetCosts(), CalcCosts());
}

CItem::Entered CItem::FindEntered(TaxTwins (CItem::*get)() const,
                                  const std::optional<TaxTwins>& known) const {
    const TaxTwins now = (this->*get)();
    const auto compare = [&](const TaxTwins& before) {
        const bool isNetNew = now.net != before.net, isGrossNew = now.gross != before.gross;
        return isNetNew == isGrossNew ? noneAlone : isNetNew ? onlyNet : onlyGross;
    };
    if (known && now == *known) return noneAlone;
    const Entered entered = known ? compare(*known) : noneAlone;
    const CItem* stored = GetStoredItem();
    return entered != noneAlone ? entered : compare(stored ? (stored->*get)() : TaxTwins());
}

// Where code has set an amount only without tax, or only with it, the other one follows.
void CItem::MatchPrices() {
    if (FindEntered(&CItem::GetPrices, m_edit.prices) != noneAlone) RecalcSalesPrices();
}
void CItem::MatchCosts() {
    if (FindEntered(&CItem::GetCosts, m_edit.costs) != noneAlone) RecalcUnitCosts();
}

ResultCode CItem::OnValidateSalesPrice(BalType price) {
    const ResultCode result = ValidateSalesPrice(price);
    if (Result::Failed(result) || GetType() != ITEM_SALES_TAX) return result;
    // Somebody may have typed 0.07 % for 7 %.
    const BalType lowestUsual = BalType::FromUnits(25'000, BalType::percentage);
    if (price != GetSalesPrice() && price < lowestUsual && price.IsNonZero()) {
        const BalType example = BalMultiplyQnty(BalCreate(BalType::positive, 10'000, 0), price);
        const std::string question =
            Text(Strings::moreRefusals, rateIsLow, Money2Str(price), Money2Str(example));
        if (!OVConfirmMsgO("", question.c_str())) return Result::fail;
    }
    if (SeedbankCachedValues::UsingExtendedTaxModel() && !price.IsPercentage()) {
        OVWarnMsgO(rateIsNoPercentage);
    }
    return result;
}

// -- Markup and margin

bool CItem::HasPriceOrCost() const {
    return GetSalesPrice().IsNonZero() || GetUnitCost().IsNonZero();
}

// Without a price and a cost, the markup waits for them.
void CItem::UpdateMarkup() {
    if (HasPriceOrCost()) SetMarkup(CalculatorOf(*this).Get_MarkupCalc_ItemMarkup());
}

// A price may have come from the markup, rounded, or have waited for one in older programs.
bool CItem::HasMarkupOfItsPrice() const {
    if (GetMarkup().IsZero() || GetSalesPrice().IsZero() ||
        GetMarkup() == CalculatorOf(*this).Get_MarkupCalc_ItemMarkup()) {
        return true;
    }
    MarkupCalc calculator;
    calculator.Set_MarkupCalc_ItemCost(GetProperUnitCost());
    calculator.Set_MarkupCalc_ItemMarkup(GetMarkup());
    return calculator.Get_MarkupCalc_ItemPrice() == GetProperSalesPrice();
}

BalType CItem::CalcMarkupOfChosenType() const {
    return CalculatorOfChosenType(*this).Get_MarkupCalc_ItemMarkup();
}

const BalType& CItem::GetMargin() const {
    static BalType margin;
    return margin = CalculatorOf(*this).Get_MarkupCalc_ItemMargin();
}

ResultCode CItem::SetMargin(BalType margin, CBFunctor0) {
    if (!MayChange()) return ListResult::noWriteLock;
    MarkupCalc calculator = CalculatorOfChosenType(*this);
    calculator.Set_MarkupCalc_ItemMargin(margin);
    return SetMarkup(calculator.Get_MarkupCalc_ItemMarkup());
}

Util::TString CItem::FormatMarkupValue(BalType markup) {
    if (markup.IsPercentage()) markup = BalRound(markup, 2);
    char text[moneyTextSize];
    Money2StrWithCurrencyFormat(text, markup, 0, GetHomeCurrency().GetNumberFormat());
    return text;
}

bool CItem::AcquireWriteLockForEditMarkup(FormWinTag* form) {
    LockReturnInfoType info;
    if (IsWriteLocked()) return true;
    // What the form shows has to be of the record that is locked.
    if (EdListIsEditForm(form)) return EdListElementAcquireLock(this, lockWrite, form, 0, &info);
    if (AcquireWriteLock(&info)) return true;
    EdListTellWhyLocked(info, GetList(), form);
    return false;
}

ResultCode CItem::SetPriceOverCost(const BalType& markup) {
    if (!MayChange()) return ListResult::noWriteLock;
    MarkupCalc calculator;
    calculator.Set_MarkupCalc_ItemCost(GetProperUnitCost());
    calculator.Set_MarkupCalc_ItemMarkup(markup);
    // One that takes away more than the cost leaves nothing to charge.
    return SetProperSalesPrice(std::max(calculator.Get_MarkupCalc_ItemPrice(), BalType()));
}

// For an assembly whose cost has just followed that of its components.
ResultCode CItem::FollowNewCost() {
    if (!IsAssemblyMarkupOn()) return UpdateMarkup(), Result::ok;
    BalType markup = GetMarkup();
    const CItem* before = GetStoredItem();
    const bool hadPrice = before && before->GetSalesPrice().IsNonZero();
    // Older records may have a price without its markup.
    if (hadPrice && markup.IsZero()) {
        markup = before->CalcMarkupOfChosenType();
        if (const ResultCode kept = SetMarkup(markup); Result::Failed(kept)) return kept;
    }
    // No price is a percentage over a cost of zero. One that was given then stays.
    if (hadPrice && before->GetUnitCost().IsZero() && markup.IsPercentage()) {
        return SetMarkup(CalcMarkupOfChosenType());
    }
    // What was sold for nothing isn't sold for a part of the cost now.
    if (!hadPrice && markup.IsNegative() && before &&
        markup == CalculatorOf(*before).Get_MarkupCalc_ItemMarkup()) {
        return UpdateMarkup(), Result::ok;
    }
    return SetPriceOverCost(markup);
}

// As its form does. The price will follow the cost with this markup.
void CItem::FollowPriceFromCode() {
    if (!GetShowItemMarkupFields()) return;
    const CItem* before = GetStoredItem();
    const bool hasNewPrice = !before || GetSalesPrice() != before->GetSalesPrice();
    // Beside a new cost alone, code may also give the markup.
    const BalType markup = m_edit.markupBefore.value_or(GetMarkup());
    const bool isGiven = !hasNewPrice && markup != before->GetMarkup() && markup != m_edit.markup;
    if (isGiven) m_edit.markup.reset();
    const bool isPriced = hasNewPrice || (GetUnitCost() != before->GetUnitCost() && !isGiven);
    // A markup that code gives without a price waits for the cost.
    const bool isWithoutPrice =
        GetSalesPrice().IsZero() &&
        (before ? before->GetSalesPrice().IsZero() : GetMarkup().IsNonZero());
    if (!isPriced || isWithoutPrice || !HasPriceOrCost()) return;
    if (!m_edit.markupBefore) m_edit.markupBefore = GetMarkup();
    m_edit.markup = CalcMarkupOfChosenType();
    SetMarkup(*m_edit.markup);
}

// A save that has failed takes back what follows from the price that it had.
void CItem::SettleMarkup() {
    if (!IsDirty() && !ActiveDatabase().InTransaction()) m_edit.prices = m_edit.costs = {};
    const std::optional<BalType> before = std::exchange(m_edit.markupBefore, std::nullopt);
    if (before && IsDirty()) SetMarkup(*before);
    // After a rollback it is still known as calculated.
    if (!ActiveDatabase().InTransaction()) m_edit.markup.reset();
}

unsigned char CItem::HandleCostChange(CItemEditStateType* state) {
    const BalType value =
        Qnty2Bal(BalMultiply(GetUnitCost(), state ? state->GetQtyOnHand() : GetQtyOnHand()));
    if (state) state->totalValue = value;
    // The form shows the value of an opening stock as the record has it.
    if (state ? state->HasOpeningStock(GetStoredItem()) : IsNew()) {
        InternalSetValOnHand(value);
        InternalSetAvgCost(Bal2Qnty(GetUnitCost()));
    }
    if (!GetShowItemMarkupFields()) return IsNew();
    const BalType usual = PrefGetPrefHandleRef()->GetDefaultMarkup();
    if (GetProperSalesPrice().IsZero() && usual.IsNonZero()) {
        SetPriceOverCost(usual);
        SetMarkup(usual);
    }
    return true;
}

// -- Levels

bool CItem::IsPriceLevelActiveForThisItemType(ItemTypeType type) {
    return type >= ITEM_SERVICE && type <= ITEM_NON_INVENTORY;
}

// Its new type has no quantity discounts and no units either.
bool CItem::HasBecomeUnpriced() const {
    const CItem* before = GetStoredItem();
    return before && IsPriceLevelActiveForThisItemType(before->GetType()) &&
           !IsPriceLevelActiveForThisItemType(GetType());
}

bool CItem::IsPriceRuleActiveForThisItemType(ItemTypeType type) {
    return IsPriceLevelActiveForThisItemType(type) || type == ITEM_OTHER_CHARGE;
}

unsigned char CItem::HasPriceLevelPrices() const {
    return IsNotNew() && IsPriceLevelActiveForThisItemType(GetType()) &&
           ItemPriceMgr::ItemHasPriceLevelData(GetRecNum());
}

unsigned char CItem::HasBillingRateLevelRates() const {
    return IsNotNew() && IsBillingRateLevelActiveForThisItemType(GetType()) &&
           ItemPriceMgr::ItemHasBillingRateData(GetRecNum());
}

void CItem::ClearPriceLevelPrices() {
    if (HasPriceLevelPrices() && !ItemPriceMgr(EL_PRICE_LEVEL).RemoveFromDisk(GetRecNum())) {
        FailSaveUnless(LastWriteFailure());
    }
}

void CItem::ClearBillingRateLevelRates() {
    if (HasBillingRateLevelRates() &&
        !ItemPriceMgr(EL_BILLING_RATE_LEVEL).RemoveFromDisk(GetRecNum())) {
        FailSaveUnless(LastWriteFailure());
    }
}

bool CItem::IsPricedBy(const CPriceLevel& level) const {
    return level.IsValid() && IsPriceLevelActiveForThisItemType(GetType()) &&
           PrefGetPrefHandleRef()->GetPriceLevelActive();
}

BalType CItem::GetSalesPriceUsingPriceLevel(const CPriceLevel* level) const {
    BalType price = GetSalesPrice();
    const bool isPriced = level && IsPricedBy(*level) && level->CalcPriceLevel(*this, price);
    if (isPriced || !level || level->GetType() == PRICELEVEL_FIXED) return price;
    return LevelPrices::InForeignCurrency(price, level->GetCurrency().GetCurrentRate());
}

BalType CItem::GetSalesPriceUsingBillingRateLevel(const CBillingRateLevel* level) const {
    BalType rate = GetSalesPrice();
    if (level && level->IsValid() && IsBillingRateLevelActiveForThisItemType(GetType())) {
        level->CalcBillingRate(*this, rate);
    }
    return rate;
}

int CItem::GetTotalActivePriceLevels(const CCurrency& currency) const {
    return static_cast<int>(ActiveLevels(*this, currency).size());
}

unsigned char CItem::GetNthActivePriceLevel(CPriceLevel* level, int index,
                                            const CCurrency& currency) const {
    const auto levels = ActiveLevels(*this, currency);
    if (!level || index < 0 || index >= std::ssize(levels)) return false;
    *level = *levels[index];
    return level->IsValid();
}

BalType CItem::CalculateServiceItemRate(const CName& customer, const CName& worker) const {
    BalType rate = GetSalesPriceUsingBillingRateLevel(&worker.GetBillingRateLevel());
    const CPriceLevel& level = customer.GetPriceLevel();
    const bool isPriced = IsPricedBy(level), isFixed = level.GetType() == PRICELEVEL_FIXED;
    // The prices of single items are in the customer's currency.
    if (isPriced && !isFixed && !Result::Failed(level.GetItemPrice(GetRecNum(), rate))) return rate;
    if (isPriced && isFixed) rate = LevelPrices::Raise(rate, level.GetPLValue());
    rate = LevelPrices::InForeignCurrency(rate, customer.GetCurrency().GetCurrentRate());
    return isPriced && isFixed ? level.GetRounder().Round(rate) : rate;
}
