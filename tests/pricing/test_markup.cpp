// Cost, price, markup and margin, and the rounding of prices.
#include <gtest/gtest.h>

#include "lists/pricing/bal_type_rounder.h"
#include "lists/pricing/markup_calc.h"
#include "platform/basekit/bal_math.h"

namespace {

using MarkupHelper::MarkupCalc;

BalType Money(double amount) { return Double2Bal(amount); }
BalType Percent(double rate) {
    BalType amount = Double2Bal(rate, BalType::quantity);
    Bal2Percent(amount);
    return amount;
}

TEST(Markup, TheOthersFollowWhatIsSet) {
    const auto price = &MarkupCalc::Set_MarkupCalc_ItemPrice;
    const auto markup = &MarkupCalc::Set_MarkupCalc_ItemMarkup;
    const auto margin = &MarkupCalc::Set_MarkupCalc_ItemMargin;
    const struct {
        BalType cost;
        void (MarkupCalc::*set)(const BalType&);
        BalType value, price, markup, margin;
    } cases[] = {
        {Money(75), price, Money(100), Money(100), Percent(33.33333), Percent(25)},
        {Money(75), price, Money(60), Money(60), Percent(-20), Percent(0)},
        {Money(75), price, Money(-1), {}, Percent(-100), Percent(0)},
        {{}, price, Money(100), Money(100), Percent(100), Percent(100)},
        {Money(-5), markup, Money(10), Money(10), Money(10), Percent(100)},
        {Money(75), markup, Money(10), Money(85), Money(10), Percent(11.76471)},
        {Money(80), markup, Percent(25), Money(100), Percent(25), Percent(20)},
        {Money(80), margin, Percent(20), Money(100), Percent(25), Percent(20)},
        {Money(80), margin, Money(20), Money(100), Percent(25), Percent(20)},
        {Money(80), margin, Percent(-5), Money(80), Percent(0), Percent(0)},
        {Money(10), margin, Percent(100), Money(1e8), Percent(999'999'900), Percent(99.99999)},
        {{}, margin, Percent(120), {}, Percent(100), Percent(100)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        MarkupCalc calculator;
        calculator.Set_MarkupCalc_ItemCost(c.cost);
        (calculator.*c.set)(c.value);
        EXPECT_EQ(calculator.Get_MarkupCalc_ItemPrice(), c.price);
        EXPECT_EQ(calculator.Get_MarkupCalc_ItemMarkup(), c.markup);
        EXPECT_EQ(calculator.Get_MarkupCalc_ItemMargin(), c.margin);
    }
}

TEST(Markup, ItemAndCompanyKeepTheirActionsInOppositeDigits) {
    PriceMarkupHelper helper;
    helper.Set_MarkupCalc_ItemCost(Money(80));
    helper.Set_MarkupCalc_ItemPrice(Money(100));
    helper.SetMarkupAction(442);
    EXPECT_EQ(helper.Get_MarkupCalc_ItemMarkup(), Money(20));
    helper.SetPurchaseTransactionCostChangeAction(17);
    helper.SetGlobalPurchaseTransactionCostChangeAction(7);
    helper.SetGlobalItemChangeSalesPriceWhenCostChangeAction(3);
    helper.Set_MarkupCalc_ItemMarkupAction(1);
    EXPECT_EQ(helper.GetMarkupAction(), 471);
    EXPECT_EQ(helper.GetGlobalMarkupAction(), 730);
    EXPECT_EQ(helper.GetItemChangeSalesPriceWhenCostChangeAction(), 4);
    EXPECT_EQ(helper.Get_MarkupCalc_ItemMarkup(), Percent(25));
}

TEST(Markup, PricesAreRoundedToAMultipleAndThenMoved) {
    using namespace OvEnumerations;
    const struct {
        RoundingMethodType method;
        double price, rounded;
    } cases[] = {{ROUND_NONE, 10.26, 10.26},  {ROUND_UP, 10.01, 10.49},
                 {ROUND_UP, 10.5, 10.49},     {ROUND_NEAREST, 10.24, 9.99},
                 {ROUND_NEAREST, 0.2, 0},     {ROUND_NEAREST, 10.25, 10.49},
                 {ROUND_DOWN, -10.26, -10.51}};
    for (const auto& c : cases) {
        EXPECT_EQ(BalTypeRounder(c.method, Money(.5), Money(-.01)).Round(Money(c.price)),
                  Money(c.rounded))
            << c.price;
    }
}

}  // namespace
