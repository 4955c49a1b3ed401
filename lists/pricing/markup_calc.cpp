/*
 * Keeps cost, price, markup and margin in step. The setters store the value given, then most pass
 * through Set_MarkupCalc_ValueToCalculate, which works out the price or the markup and then the
 * margin. The margin thus comes last, from figures that already agree. A cost of 80 and a price of
 * 100 give a markup of 20 or 25 % and a margin of 20 %.
 */
#include "lists/pricing/markup_calc.h"

#include "platform/basekit/bal_math.h"

namespace {

BalType Usable(const BalType& amount) {
    return amount.flags & (BalType::overflow | BalType::neverSet) ? BalType() : amount;
}

BalType NotNegative(const BalType& amount) { return amount.IsNegative() ? BalType() : amount; }

// 20 of 80 gives 25 %. The whole must not be zero, which the callers rule out first.
BalType AsPercentOf(const BalType& part, const BalType& whole) {
    return BalScale(BalType_HUNDRED_PCT, part, whole);
}

}  // namespace

namespace MarkupHelper {

// m_which stays out here, while the defaulted copy constructor does take it over.
MarkupCalc& MarkupCalc::operator=(const MarkupCalc& other) {
    m_cost = other.m_cost;
    m_price = other.m_price;
    m_markup = other.m_markup;
    m_margin = other.m_margin;
    m_type = other.m_type;
    return *this;
}

// Cost and price stay, and the markup is restated in the new type.
void MarkupCalc::Set_MarkupCalc_MarkupType(MarkupTypePref type) {
    m_type = type;
    Set_MarkupCalc_ValueToCalculate(calculateMarkup);
}

void MarkupCalc::Set_MarkupCalc_ItemCost(const BalType& cost) {
    m_cost = NotNegative(Usable(cost));
    Set_MarkupCalc_ValueToCalculate(calculatePrice);
}

void MarkupCalc::Set_MarkupCalc_ItemPrice(const BalType& price) {
    m_price = NotNegative(Usable(price));
    Set_MarkupCalc_ValueToCalculate(calculateMarkup);
}

// A negative markup is kept: -25 % on a cost of 80 gives a price of 60, and CalcMargin then
// answers 0 %.
void MarkupCalc::Set_MarkupCalc_ItemMarkup(const BalType& markup) {
    m_type = markup.IsPercentage() ? asPercentage : asAmount;
    m_markup = Usable(markup);
    Set_MarkupCalc_ValueToCalculate(calculatePrice);
}

void MarkupCalc::Set_MarkupCalc_ItemMargin(const BalType& margin) {
    m_margin = Usable(margin);
    Bal2Percent(m_margin);
    if (m_margin <= BalType_ZERO_PCT) {
        m_margin = BalType_ZERO_PCT;
        m_price = m_cost;
        m_markup = m_type == asAmount ? BalType() : BalType_ZERO_PCT;
        return;
    }
    const bool isAll = m_margin >= BalType_HUNDRED_PCT;
    if (isAll) {
        // A full 100 % would make the divisor below zero.
        m_margin = QntyCreate(BalType::positive, 99, 99'999);
        Bal2Percent(m_margin);
    }
    if (!isAll || !m_cost.IsBlank()) {
        // A cost of 60 with a margin of 40 % gives 60 * 100 / 60 = 100.
        m_price = BalScale(m_cost, BalType_HUNDRED_PCT, BalSubtract(BalType_HUNDRED_PCT, m_margin));
    }
    // The markup must follow the new price first, because the next call works the price out again
    // from cost and markup.
    CalcMarkup();
    Set_MarkupCalc_ValueToCalculate(calculatePrice);
}

void MarkupCalc::Set_MarkupCalc_ValueToCalculate(CalculateWhichValue which) {
    m_which = which;
    CalcResult();
}

void MarkupCalc::CalcResult() {
    m_which == calculatePrice ? CalcPrice() : CalcMarkup();
    CalcMargin();
}

void MarkupCalc::CalcPrice() {
    m_price = BalAdd(m_cost, m_type == asAmount ? m_markup : BalMultiplyQnty(m_cost, m_markup));
}

void MarkupCalc::CalcMarkup() {
    if (m_type == asAmount) {
        m_markup = BalSubtract(m_price, m_cost);
    } else if (m_cost.IsZero()) {
        // Nothing can be divided by a cost of zero, so the markup is set outright.
        m_markup = BalType_HUNDRED_PCT;
    } else {
        m_markup = Usable(AsPercentOf(BalSubtract(Usable(m_price), m_cost), m_cost));
        // Usable may have answered a plain blank, which has lost its percentage form.
        m_markup.flags |= BalType::percentage;
    }
}

void MarkupCalc::CalcMargin() {
    if (m_cost.IsZero()) {
        m_margin = BalType_HUNDRED_PCT;
    } else if (m_price < m_cost) {
        m_margin = BalType_ZERO_PCT;
    } else {
        // The price can't be zero here, as it is at least the cost, which is above zero.
        m_margin = AsPercentOf(BalSubtract(m_price, m_cost), m_price);
    }
}

}  // namespace MarkupHelper

// With 312 the last digit is 2, so the markup becomes an amount.
void PriceMarkupHelper::SetMarkupAction(int action) {
    m_action = action;
    Set_MarkupCalc_MarkupType(static_cast<MarkupTypePref>(Digit(action, units)));
}

void PriceMarkupHelper::Set_MarkupCalc_ItemMarkupAction(int action) {
    SetDigit(m_action, units, action);
    Set_MarkupCalc_MarkupType(static_cast<MarkupTypePref>(action));
}
