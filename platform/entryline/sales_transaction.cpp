#include "platform/entryline/sales_transaction.h"

#include "platform/basekit/bal_math.h"
#include "platform/basekit/quantities.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/rollbook/row_value.h"

void CSalesItemTarget::SetItem(const ElementRef& item) {
    const ElementRef former = GetItem();
    if (item == former) return;
    if (GetPriceBeforeRules() != GetUnitPrice()) TakePrice(GetPriceBeforeRules());
    ForgetPriceRules();
    CItemTarget::SetItem(item);

    const auto follow = [&](const ElementRef& held, std::string_view column, auto set) {
        const auto getNamed = [&](const ElementRef& by) {
            return ElementRef(held.GetEdListType(), GetRowValue<int>(by, column));
        };
        if (held == getNamed(former)) (this->*set)(getNamed(item));
    };
    follow(GetAccnt(), "income_account_id", &TargType::SetAccnt);
    follow(GetSalesTaxCode(), "sales_tax_code_id", &TargType::SetSalesTaxCode);
    follow(GetName(), "tax_agency_id", &TargType::SetName);
    TakePriceOfItem();
}

void CSalesItemTarget::TakePriceOfItem() {
    if (m_hasOwnPrice || m_isUnderRules) return;
    const BalType price = InForeignCurrency(GetRowValue<BalType>(GetItem(), "sales_price"),
                                            GetTransaction().GetMaster().GetExchangeRate());
    // A subtotal, for instance, has none, and no amount either.
    if (!price.IsBlank() || !GetUnitPrice().IsBlank()) TakePrice(price);
}

void CSalesItemTarget::SetQuantity(const BalType& quantity) {
    CItemTarget::SetQuantity(quantity);
    if (!GetUnitPrice().IsBlank()) FollowPrice();
}

void CSalesItemTarget::SetUnit(const ElementRef& unit, CBFunctor0 sender) {
    CItemTarget::SetUnit(unit, sender);
    if (!GetUnitPrice().IsBlank()) FollowPrice();
}

void CSalesItemTarget::SetPrice(const BalType& price) {
    m_hasOwnPrice = true;
    TakePrice(price);
}

void CSalesItemTarget::SetAmount(const BalType& amount) {
    const BalType price = GetUnitPrice();
    // The amounts of percentages are worked out anew each time.
    if (!m_hasOwnPrice && !price.IsBlank() && !price.IsPercentage())
        SetPrice(BalType{BalType::blank, {}});
    CItemTarget::SetAmount(amount);
}

void CSalesItemTarget::TakePrice(const BalType& price) {
    SetBaseUnitPrice(price);
    SetUnitPrice(price);
    FollowPrice();
    m_isUnderRules = false;
}

void CSalesItemTarget::SetPriceUnderRules(const BalType& price) {
    SetBaseUnitPrice(GetPriceBeforeRules());
    SetUnitPrice(price);
    FollowPrice();
    m_isUnderRules = true;
}

BalType CSalesItemTarget::GetPriceBeforeRules() const {
    // A line from the file may have only its price, if no rule has touched that.
    const bool isUntouched = !m_isUnderRules && GetPriceRuleNoteID() == 0;
    return isUntouched && GetBaseUnitPrice().IsBlank() ? GetUnitPrice() : GetBaseUnitPrice();
}

void CSalesItemTarget::FollowPrice() {
    const BalType price = GetUnitPrice();
    if (price.IsPercentage()) return;
    const bool isReturned = GetTransaction().GetTxnType() == TVIEW_CREDITMEMO;
    const BalType one = OneOf(GetUnit());
    BalType quantity = GetQuantity();
    if (quantity.flags & (BalType::blank | BalType::neverSet))
        quantity = isReturned ? one : BalNegate(one);
    // The price as people see it: 100 gross at 10.00. The quantity in that unit may be no short
    // decimal number: one of a dozen isn't 0.08333 of it.
    const __int128_t units = __int128_t{quantity.GetUnits()} *
                             ConvertRateFromBaseUnitToRelatedUnit(price, GetUnit()).GetUnits() /
                             one.GetUnits();
    const auto kept = static_cast<std::int64_t>(units);
    CItemTarget::SetAmount(kept == units ? BalType::FromUnits(kept, 0)
                                         : BalType{BalType::overflow, {}});
}

CSalesItemTarget& CSalesTransaction::AddItemLine(const ElementRef& item) {
    CSalesItemTarget& line = Add<CSalesItemTarget>();
    line.SetItem(item);
    line.SetQuantity(refBalEmptyQty);
    return line;
}

std::vector<CSalesItemTarget*> CSalesTransaction::GetItemLines() {
    std::vector<CSalesItemTarget*> found;
    for (int index = 0; index < GetLineCount(); ++index)
        if (auto* line = dynamic_cast<CSalesItemTarget*>(&GetLine(index))) found.push_back(line);
    return found;
}

CTarget& CSalesTransaction::AddLineFor(const TargType& stored) {
    if (!stored.GetItem().IsValid()) return AddLine();
    CSalesItemTarget& line = Add<CSalesItemTarget>();
    line.m_hasOwnPrice = true;
    return line;
}

void CSalesTransaction::FollowExchangeRate() {
    for (CSalesItemTarget* line : GetItemLines()) line->TakePriceOfItem();
}
