// Which rules match a sale, and what they make of its prices.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_ccategory.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/item_qty_discount.h"
#include "lists/pricing/priceruleexecuter.h"
#include "lists/sites/el_csite.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cproj.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/whole_transaction.h"
#include "platform/rowcellar/price_rule_rows.h"
#include "platform/toolbench/currency_format.h"
#include "tests/pricing/pricing.h"

namespace {

using namespace PriceCondition;

// Gives each test two items, two customers and an invoice for Ann dated today. A test adds rules
// with AddRule and When, adds lines with Sell, prices the whole sale with Apply and then reads the
// lines. The rules are looked up when prices are applied, so a test may change rules, names or
// items between two calls.
class ApplyingRulesTest : public ListTest {
  protected:
    ApplyingRulesTest() {
        EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); }));
        AllowItemsWithoutAccounts();
        // The two items differ in type, so that a rule for a kind of item can match one and not
        // the other.
        bolt = AddItem("Bolt"), nut = AddItem("Nut", ITEM_NON_INVENTORY);
        ann = AddCustomer("Ann"), bob = AddCustomer("Bob");
        sale.SetDate(GetSystemDate());
        sale.GetHeader().SetName(ElementRef(EL_NAME, ann));
    }

    static int AddCustomer(const char* text) {
        CName name(0, featurePlain);
        name.SetType(NameTypeType{0});
        name.SetName(text, {});
        EXPECT_TRUE(name.WriteToDisk());
        return name.GetRecNum();
    }
    using Fill = std::function<void(CPriceRule&)>;
    // Appends one condition to a rule. The count is read first because it is the index of the new
    // condition; calling two of these on one rule therefore gives two conditions, and both must
    // hold. The function outlives this call, so it captures by value, but text remains a bare
    // pointer and has to be a literal or something that lives as long.
    static Fill When(Type type, short column, int id, const char* text = "") {
        return [=](CPriceRule& rule) {
            const int at = rule.GetConditionCount();
            rule.SetEntityTypeId(at, type);
            rule.SetEntityColumnId(at, column);
            rule.SetEntityId(at, 0, id);
            rule.SetEntityValue(at, 0, text);
        };
    }
    // Quantities of a sale are negative on its lines, and so are the amounts: 50 pieces at 12.00
    // give -600.00, while the header's amount is positive. The reference stays in use after
    // further lines are added.
    CSalesItemTarget& Sell(int item, int quantity = 1) {
        CSalesItemTarget& line = sale.AddItemLine(ElementRef(EL_ITEM, item));
        line.SetQuantity(QntyCreate(BalType::negative, quantity, 0));
        line.SetPrice(Money(100'00));
        return line;
    }
    ResultCode Apply() {
        // A new executer is made for each call, so what carries over from one pricing to the next
        // is kept by the sale and its lines.
        return PriceRuleExecuter().ApplyPriceRulesToSalesTransaction(sale, true, &hasConflict);
    }
    // Names come in the order of the list, each followed by a space, which is why the expected
    // texts end in one.
    static std::string NamesOf(const PriceRuleItems& rules) {
        std::string names;
        for (const auto& rule : rules) names += rule.GetPriceRuleName().c_str() + std::string(" ");
        return names;
    }
    static void GiveCost(int item, const BalType& cost) {
        CItem bought(item, featurePlain);
        bought.SetIsPassedThru(true);
        bought.SetUnitCost(cost);
        // ASSERT_TRUE needs a function without a result, and on failure it leaves this helper, not
        // the test that called it.
        ASSERT_TRUE(bought.WriteToDisk());
    }
    static std::string PriceOf(const CSalesItemTarget& line) {
        return Money2Str(line.GetUnitPrice());
    }

    int bolt, nut, ann, bob;
    CSalesTransaction sale{TVIEW_INVOICE, new TXNConfirm};
    bool hasConflict = false;
};

TEST_F(ApplyingRulesTest, AnAmountWithoutAPriceStays) {
    AddRule("all", Money(-100));
    CSalesItemTarget& line = Sell(bolt);
    // With a blank price the rule has nothing to take 1.00 off, so the amount typed for the line
    // has to remain, and that is no failure.
    line.SetPrice(BalType{BalType::blank, {}});
    line.SetAmount(Money(100'00));
    EXPECT_EQ(Apply(), Result::ok);
    EXPECT_EQ(line.GetForeignAmount(), Money(100'00));
}

TEST_F(ApplyingRulesTest, ARuleMatchesWhenAllItsConditionsDo) {
    const BalType off = Money(-100);
    const int part = AddItem("Part");
    // Custom fields count from 0 in a condition, so column 1 below is custom_field_2 here. The
    // texts differ in case, "Red" and "red", and still match.
    EXPECT_OK(Db().Execute("UPDATE items SET custom_field_2 = 'Red', parent = " +
                           std::to_string(bolt) + " WHERE recnum = " + std::to_string(part)));
    AddRule("all", off);
    AddRule("bolts", off, When(items, chosen, bolt));
    // Part lies under Bolt. The rule "bolts" names Bolt alone and does not match it; this one
    // includes the items below and does.
    AddRule("family", off, [&](CPriceRule& rule) {
        When(items, chosen, bolt)(rule);
        rule.SetHasSubItems(0, true);
    });
    AddRule("parts", off, When(items, kind, ITEM_NON_INVENTORY));
    AddRule("red", off, When(itemCustomField, 1, 0, "red"));
    AddRule("ann", off, When(customers, chosen, ann));
    AddRule("both", off, [&](CPriceRule& rule) {
        When(items, chosen, bolt)(rule);
        When(customers, chosen, bob)(rule);
    });
    AddRule("club", off, When(customerCustomField, 3, 0, "O'Gold"));
    // This rule starts tomorrow, so it matches no line of today's sale. The lists by customer or
    // by item further down ignore the dates and do show it, though they leave out the inactive
    // one.
    AddRule("later", off, [](CPriceRule& rule) { rule.SetFromDate(DateAdd(GetSystemDate(), 1)); });
    AddRule("inactive", off, [](CPriceRule& rule) { rule.SetIsHidden(1); });
    // Each call adds a new line and prices that line alone, so earlier lines do not affect the
    // names that come back.
    const auto matching = [&](int item) {
        CSalesItemTarget& line = Sell(item);
        EXPECT_EQ(PriceRuleExecuter().ApplyPriceRulesToTarget(line), Result::ok);
        return NamesOf(line.GetAppliedPriceRuleVector());
    };
    EXPECT_EQ(matching(bolt), "all bolts family ann ");
    EXPECT_EQ(matching(part), "all family red ann ");
    sale.GetHeader().SetName(ElementRef(EL_NAME, bob));
    EXPECT_EQ(matching(bolt), "all bolts family both ");
    // The custom field is set on the sale itself and not on Bob's record. The apostrophe shows
    // that such a text survives being compared.
    sale.GetNameCustomFields()[0] = {3, "O'Gold"};
    EXPECT_EQ(matching(nut), "all parts club ");

    PriceRuleExecuter rules;
    PriceRuleItems found;
    EXPECT_EQ(rules.GetPriceRuleResultsForCustomer(found, ann), Result::ok);
    // Conditions on items are left open here, since no item was named. "both" is missing because
    // it asks for Bob, and "club" because Ann has no such custom field.
    EXPECT_EQ(NamesOf(found), "all bolts family parts red ann later ");
    EXPECT_EQ(rules.GetPriceRuleResultsForItem(found, nut, ITEM_NON_INVENTORY), Result::ok);
    EXPECT_EQ(NamesOf(found), "all parts ann club later ");
    const Util::TString both = (std::to_string(nut) + "," + std::to_string(bolt)).c_str();
    // The items are handled in the order of the list: first the rules for Nut, then those for
    // Bolt. "parts" appears for Nut although ITEM_SERVICE is passed, so the type of each listed
    // item counts. Each of these calls replaces what found held before.
    EXPECT_EQ(rules.GetPriceRuleResultsForItemAndCustomerForReport(found, ITEM_SERVICE, ann,
                                                                   GetSystemDate(), 0, 0, 0, both),
              Result::ok);
    EXPECT_EQ(NamesOf(found), "all parts ann all bolts family ann ");
    EXPECT_EQ(rules.GetItemByPriceRulePairs(found, both, GetSystemDate()), Result::ok);
    EXPECT_EQ(found.back().GetItemId(), bolt);
}

TEST_F(ApplyingRulesTest, ConditionsAreAboutTheLineTheItemAndTheCustomer) {
    const int west = Add<CClass>("West"), retail = Add<CCustType>("Retail");
    const int vendor = AddCustomer("Maker");
    const BalType off = Money(-100);
    AddRule("west", off, When(classOfLine, chosen, west));
    AddRule("retail", off, When(customers, kind, retail));
    AddRule("maker", off, When(items, preferredVendor, vendor));
    CSalesItemTarget& line = Sell(bolt);
    const auto matching = [&] {
        EXPECT_EQ(Apply(), Result::ok);
        return NamesOf(line.GetAppliedPriceRuleVector());
    };
    EXPECT_EQ(matching(), "");
    line.SetClass(ElementRef(EL_CLASS, west));
    EXPECT_EQ(matching(), "west ");
    // The sale and its line are not touched here. The two new matches come from Ann's and Bolt's
    // records, which are read again when the rules are applied.
    EXPECT_OK(Db().Execute("UPDATE names SET customer_type_id = " + std::to_string(retail) +
                           "; UPDATE items SET preferred_vendor_id = " + std::to_string(vendor)));
    EXPECT_EQ(matching(), "west retail maker ");

    // A report asks for a class and for a list of items, and knows the customer's own job type.
    const int repair = Add<CJobType>("Repair");
    AddRule("repair", off, When(jobType, chosen, repair));
    EXPECT_OK(Db().Execute("UPDATE names SET job_type_id = " + std::to_string(repair)));
    // Without a class the rule "west" drops out, and the others do not depend on the line.
    for (const auto& [ofLine, names] :
         {std::pair{0, "retail maker repair "}, {west, "west retail maker repair "}}) {
        PriceRuleItems found;
        EXPECT_EQ(PriceRuleExecuter().GetPriceRuleResultsForItemAndCustomerForReport(
                      found, ITEM_SERVICE, ann, GetSystemDate(), 0, 0, ofLine,
                      std::to_string(bolt).c_str()),
                  Result::ok);
        EXPECT_EQ(NamesOf(found), names);
    }
}

TEST_F(ApplyingRulesTest, AConditionAlsoMeansWhatLiesBelow) {
    const int retail = Add<CCustType>("Retail"), chains = Add<CCustType>("Chains");
    const int west = Add<CClass>("West"), coast = Add<CClass>("Coast");
    const auto number = [](int recNum) { return std::to_string(recNum); };
    // Chains goes under Retail, Coast under West, and Bob under Ann with Chains as his type.
    EXPECT_OK(Db().Execute(
        "UPDATE customer_types SET parent = " + number(retail) +
        " WHERE recnum = " + number(chains) + "; UPDATE classes SET parent = " + number(west) +
        " WHERE recnum = " + number(coast) + "; UPDATE names SET parent = " + number(ann) +
        ", customer_type_id = " + number(chains) + " WHERE recnum = " + number(bob)));
    const BalType off = Money(-100);
    AddRule("ann", off, When(customers, chosen, ann));
    AddRule("job", off, When(customers, chosen, bob));
    AddRule("retail", off, When(customers, kind, retail));
    AddRule("chains", off, When(customers, kind, chains));
    AddRule("west", off, When(classOfLine, chosen, west));
    AddRule("coast", off, When(classOfLine, chosen, coast));
    CSalesItemTarget& line = Sell(bolt);
    // A condition reaches down and not up. Ann's sale in West matches "ann" and "west", but
    // neither "job" nor "coast". Bob's sale in Coast matches all six, "retail" for instance
    // because his type Chains lies under Retail.
    const struct {
        int customer, ofLine;
        const char* names;
    } sales[] = {{ann, west, "ann west "}, {bob, coast, "ann job retail chains west coast "}};
    for (const auto& [customer, ofLine, names] : sales) {
        sale.GetHeader().SetName(ElementRef(EL_NAME, customer));
        line.SetClass(ElementRef(EL_CLASS, ofLine));
        EXPECT_EQ(Apply(), Result::ok);
        EXPECT_EQ(NamesOf(line.GetAppliedPriceRuleVector()), names);
    }
}

TEST_F(ApplyingRulesTest, ConditionsOnSiteSalesRepJobTypeAndCategory) {
    const int yard = Add<CSite>("Yard"), repair = Add<CJobType>("Repair");
    const int tools = Add<CCategory>("Tools"), rep = 3;
    const BalType off = Money(-100);
    AddRule("yard", off, When(site, chosen, yard));
    AddRule("repair", off, When(jobType, chosen, repair));
    AddRule("tools", off, When(items, category, tools));
    const int ofRep = AddRule("rep", off, When(site, chosen, yard));
    const std::string itsRows = " WHERE rule_id = " + std::to_string(ofRep) + ";";
    // The rule is saved with a condition on a site, and its rows are then turned into one on sales
    // rep 3. The site is cleared in the same step, so that nothing of the first condition is left.
    EXPECT_OK(Db().Execute("UPDATE price_rule_conditions SET entity_type = 4" + itsRows +
                           "UPDATE price_rule_values SET site_id = 0, sales_rep_id = 3" + itsRows));
    using Sale = PriceRulesQueryData;
    // The steps add up, because the same query is used throughout and each step changes one field.
    // A category has no effect until it is enabled. The last step moves to a site without a rule,
    // which drops "yard" and leaves the rest.
    const struct {
        void (Sale::*set)(const int&);
        int value;
        const char* names;
    } steps[] = {{&Sale::SetItemId, bolt, ""},
                 {&Sale::SetSiteId, yard, "yard "},
                 {&Sale::SetJobTypeId, repair, "yard repair "},
                 {&Sale::SetCategoryId, tools, "yard repair "},
                 {&Sale::SetCategoryEnabled, 1, "yard repair tools "},
                 {&Sale::SetSalesRep, rep, "yard repair tools rep "},
                 {&Sale::SetSiteId, yard + 1, "repair tools rep "}};
    Sale asked;
    asked.SetItemType(ITEM_SERVICE);
    asked.SetTransDate(GetSystemDate());
    for (const auto& step : steps) {
        (asked.*step.set)(step.value);
        PriceRuleItems found;
        EXPECT_TRUE(PriceRuleExecuter().GetRulesForTarget(found, asked));
        EXPECT_EQ(NamesOf(found), step.names);
    }
}

TEST_F(ApplyingRulesTest, ARuleHoldsInItsOwnCurrency) {
    AddRule("home", Money(-100));
    const int foreign = AddRule("foreign", Money(-100));
    // Currency 8 is given to one rule, and 0 to the other, which makes it a rule in the home
    // currency.
    EXPECT_OK(Db().Execute("UPDATE price_rules SET currency_id = CASE recnum WHEN " +
                           std::to_string(foreign) + " THEN 8 ELSE 0 END"));
    // With 7 as the home currency, a customer in 7 gets the rule kept under 0, one in 8 gets the
    // foreign rule, and one in 9 gets none. A customer currency of -1 turns the comparison off,
    // and both rules match.
    for (const auto& [currency, names] :
         {std::pair{-1, "home foreign "}, {7, "home "}, {8, "foreign "}, {9, ""}}) {
        PriceRulesQueryData asked;
        asked.SetItemId(bolt);
        asked.SetItemType(ITEM_SERVICE);
        asked.SetTransDate(GetSystemDate());
        asked.SetHomeCurrencyId(7);
        asked.SetCustomerCurrencyId(currency);
        PriceRuleItems found;
        EXPECT_TRUE(PriceRuleExecuter().GetRulesForTarget(found, asked));
        EXPECT_EQ(NamesOf(found), names);
    }
}

TEST_F(ApplyingRulesTest, CustomPricesAndQuantityDiscounts) {
    AddRule("own", {}, [&](CPriceRule& rule) {
        rule.SetPerItemRecNum(0, nut);
        rule.SetPerItemCustomPrice(0, Money(12'00));
    });
    // The first step gives 5% from 10 pieces on, the second 20% from 50 on. The percentages are
    // positive here and still lower the price, unlike the value of an ordinary rule, where -10
    // means 10% off.
    QtyDiscountDataConverter::Entries entries(2);
    for (const int at : {0, 1}) {
        entries[at].SetQtyLow(QntyCreate(BalType::positive, at ? 50 : 10, 0));
        entries[at].SetPRValue(Percentage(at ? 20 : 5));
    }
    // The upper ends follow from the lower ones, so the lower ones have to be filled in first. 49
    // pieces still belong to the first step, and the last step has to reach as far as 9000.
    QtyDiscountDataConverter::SetItemQtyHighValues(entries);
    ASSERT_TRUE(CItem(bolt, featurePlain).SaveQtyDiscountPriceRules(entries));
    for (const auto& [quantity, price] :
         {std::pair{9, "100.00"}, {10, "95.00"}, {49, "95.00"}, {50, "80.00"}, {9000, "80.00"}}) {
        const CSalesItemTarget& line = Sell(bolt, quantity);
        EXPECT_EQ(Apply(), Result::ok);
        EXPECT_EQ(PriceOf(line), price) << quantity;
    }
    CSalesItemTarget& line = Sell(nut, 50);
    EXPECT_EQ(Apply(), Result::ok);
    EXPECT_EQ(line.GetForeignAmount(), Money(-600'00));
    EXPECT_STREQ(line.GetAppliedPriceRuleVector().at(0).GetRuleStr().c_str(),
                 "Fixed Price of 12.00");
    BalType price;
    // 5% off 0.99 is 0.9405. The price comes back with that fraction and is not rounded to 0.94.
    EXPECT_EQ(PriceRuleExecuter().GetPriceRulesQuantityDiscountPrice(
                  bolt, ITEM_SERVICE, QntyCreate(BalType::positive, 10, 0), GetSystemDate(),
                  Money(99), {}, price),
              Result::ok);
    EXPECT_EQ(price, QntyCreate(BalType::positive, 0, 94'050));
}

TEST_F(ApplyingRulesTest, AQuantityDiscountKeepsFractionsOfACent) {
    const auto units = [](std::int64_t price) { return BalType::FromUnits(price, 1); };
    // This discount is derived from two prices instead of being typed as a percentage. It has to
    // be exact enough to lead from 14.95 back to 9.99, even when multiplied by 1000 pieces.
    const BalType typed = GetQtyDiscount(Money(14'95), Money(9'99));
    // The first price is 400 units, or 0.004. Less 10% it is 0.0036, and 1000 pieces cost 3.60;
    // rounding the price to cents first would make them free. In the third case 1.25 less 2% is
    // 1.225, which gives 1,225.00.
    const struct {
        BalType price, discount;
        int pieces, cents;
    } sales[] = {{units(400), Percentage(10), 1000, 3'60},
                 {units(4'500), Percentage(5), 1000, 42'75},
                 {Money(1'25), Percentage(2), 1000, 1'225'00},
                 {Money(14'95), typed, 1000, 9'990'00}};
    for (const auto& [price, discount, pieces, cents] : sales) {
        QtyDiscountDataConverter::Entries entries(1);
        entries[0].SetQtyLow(QntyCreate(BalType::positive, 2, 0));
        entries[0].SetPRValue(discount);
        QtyDiscountDataConverter::SetItemQtyHighValues(entries);
        ASSERT_TRUE(CItem(bolt, featurePlain).SaveQtyDiscountPriceRules(entries));
        CSalesItemTarget& line = Sell(bolt, pieces);
        line.SetPrice(price);
        EXPECT_EQ(Apply(), Result::ok);
        EXPECT_EQ(line.GetForeignAmount(), Money(-cents)) << Money2Str(price);
    }
}

TEST_F(ApplyingRulesTest, RulesChangeAndRoundThePriceOfTheUnitThatIsSold) {
    const CUnit pieces(AddPiecesSoldByTheGross(), featurePlain);
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) {
        preferences.SetPriceRuleRoundChoice(static_cast<int>(PriceRuleRounding::ofRule));
    }));
    CSalesItemTarget& line = sale.AddItemLine(ElementRef(EL_ITEM, bolt));
    line.SetUnit(ElementRef(EL_UNIT, pieces.GetAreaUnit(UOM_AREA_SALES)));
    // These are 100 gross counted in pieces, so at 10.00 a gross the line is worth 1,000.00 before
    // any rule.
    line.SetQuantity(QntyCreate(BalType::negative, 100 * 144, 0));
    line.SetPrice(tenAGross);
    const auto toWholeCents = [](CPriceRule& rule) {
        rule.SetRoundingMethod(ROUND_UP);
        rule.SetRoundToAmount(Money(1));
    };
    // Percentages and rounding work on the price of a gross: 5% off 10.00 is 9.50, already whole
    // cents, so 950.00. Rounding the price of a piece up to 0.07 would give 1,008.00. Amounts
    // count for each piece: 0.01 off 14,400 pieces takes away 144.00 and leaves 856.00, and a
    // fixed 0.05 makes 720.00.
    const struct {
        BalType value;
        Fill fill;
        int cents;
    } rules[] = {
        {Percentage(-15), {}, 850'00},
        {Percentage(-5), toWholeCents, 950'00},
        {Money(-1), {}, 856'00},
        {Money(5), [](CPriceRule& rule) { rule.SetCalcMethod(CALC_FIXED_PRICE); }, 720'00}};
    for (const auto& [value, fill, cents] : rules) {
        const int rule = AddRule("rule", value, fill);
        EXPECT_EQ(Apply(), Result::ok);
        EXPECT_EQ(line.GetForeignAmount(), Money(-cents)) << Money2Str(value);
        // The rule is removed before the next round, since otherwise both would act on the same
        // line.
        ASSERT_TRUE(CPriceRule(rule, featurePlain).DeleteElement());
    }
}

TEST_F(ApplyingRulesTest, WithoutAQuantityOrPriceALineSellsOne) {
    AddRule("from one on", Money(7'00), [](CPriceRule& rule) {
        rule.SetCalcMethod(CALC_FIXED_PRICE);
        // The rule asks for at least one piece. The line below has neither quantity nor price, so
        // the rule matches only if such a line counts as one piece.
        rule.SetQtyLow(BalType_ONE_QUANTITY);
    });
    const CSalesItemTarget& line = sale.AddItemLine(ElementRef(EL_ITEM, bolt));
    EXPECT_EQ(Apply(), Result::ok);
    EXPECT_EQ(line.GetForeignAmount(), Money(-7'00));
}

TEST_F(ApplyingRulesTest, TheCompanyOrdersAndRounds) {
    AddRule("amount", Money(-5'00));
    AddRule("tenth", Percentage(-10), [](CPriceRule& rule) {
        rule.SetRoundingMethod(ROUND_DOWN);
        rule.SetRoundToAmount(Money(4'00));
    });
    const CSalesItemTarget& line = Sell(bolt);
    // Ordering 1 takes the tenth first: 100.00, 90.00, 85.00. Ordering 0 takes the amount first:
    // 95.00, then 85.50. With rounding 1 the rule's own rounding applies, so 90.00 goes down to
    // 88.00, a multiple of 4.00, and less 5.00 that is 83.00. With rounding 2 the company's choice
    // applies at the end, and 85.50 becomes 85.99.
    const struct {
        int ordering, rounding;
        const char* price;
    } cases[] = {{1, 0, "85.00"}, {0, 0, "85.50"}, {1, 1, "83.00"}, {0, 2, "85.99"}};
    for (const auto& each : cases) {
        EXPECT_OK(PrefsChange([&](PrefsTag& preferences) {
            preferences.SetPriceRuleOrdering(each.ordering);
            preferences.SetPriceRuleRoundChoice(each.rounding);
            preferences.SetPriceRuleRounding(ROUNDCHOICE_100_MINUS_1);
        }));
        EXPECT_EQ(Apply(), Result::ok);
        EXPECT_EQ(PriceOf(line), each.price);
        // There is one line with one piece, so its price and the total of the sale must agree
        // after each change.
        EXPECT_EQ(sale.GetHeader().GetForeignAmount(), line.GetUnitPrice());
    }
    // Taking 200.00 off would bring the price below zero. That is reported with a result of its
    // own, and the line is left without a price instead of a negative one.
    AddRule("too much", Money(-200'00));
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetPriceRuleOrdering(1); }));
    EXPECT_EQ(Apply(), PriceRuleInfo::appliedRuleIsNegative);
    EXPECT_EQ(PriceOf(line), "");
}

TEST(RuleConflicts, LeaveWhatMayActTogether) {
    // Exclusive, base price, cost, fixed; then for each rule whether it acts, and whom it lost to.
    const char* const cases[][3] = {
        {"bb", "11", "00"}, {"xx", "00", "01"}, {"bxb", "110", "001"}, {"fc", "00", "00"},
        {"cb", "00", "03"}, {"fb", "11", "00"}, {"ffb", "000", "022"}, {"cc", "11", "00"}};
    for (const auto& [kinds, acting, lostTo] : cases) {
        PriceRuleItems rules;
        for (const char kind : std::string(kinds)) {
            PriceRuleItem& rule = rules.emplace_back();
            // The rules start out as applied, and resolving the conflicts takes this away from
            // those that lose.
            rule.SetRuleApplied(true);
            rule.SetPriceRuleIsExclusiveBool(kind == 'x');
            // An exclusive rule, x, is otherwise one on the base price.
            rule.SetPriceRuleCalcMethodType(kind == 'f' ? 3 : kind == 'c' ? 2 : 1);
        }
        // This is asked before the conflicts are resolved, because resolving changes the marks on
        // the rules. A conflict is expected wherever at least one rule will not act.
        EXPECT_EQ(PriceRuleExecuter::PriceRulesHaveConflict(rules, PriceRuleExecuter::allRules),
                  std::strchr(acting, '0') != nullptr);
        PriceRuleExecuterBase().ResolveRuleConflicts(rules);
        for (int at = 0; const PriceRuleItem& rule : rules) {
            EXPECT_EQ(rule.GetRuleApplied(), acting[at] - '0') << kinds;
            // The index moves on here, so this has to remain the last use of it in the loop.
            EXPECT_EQ(rule.GetPriceRuleConflictType(), lostTo[at++] - '0') << kinds;
        }
    }
}

TEST_F(ApplyingRulesTest, LinesFollowTheirRules) {
    const int base = AddRule("base", Percentage(-10), When(customers, chosen, ann));
    CSalesItemTarget &line = Sell(bolt), &typed = Sell(bolt);
    // A price marked as the user's own is left alone by the rules, so this line stays at 100.00
    // while the other goes to 90.00.
    typed.SetUserOverideUnitPrice(true);
    EXPECT_EQ(Apply(), Result::ok);
    EXPECT_EQ(PriceOf(line) + " " + PriceOf(typed), "90.00 100.00");
    PriceRuleExecuter rules;
    rules.UnApplyPriceRulesToTarget(line);
    // Applying again does not search for rules anew. After they were taken off the line there is
    // nothing to put back, and the price remains 100.00.
    EXPECT_EQ(rules.ReApplyPriceRulesToTarget(line), Result::ok);
    EXPECT_EQ(PriceOf(line), "100.00");

    AddRule("cost", Money(1'00), [&](CPriceRule& rule) {
        When(customers, chosen, ann)(rule);
        rule.SetCalcMethod(CALC_FROM_COST);
    });
    // One rule now starts from the base price and the other from the cost, so neither acts. The
    // sale falls back on the base price, 100.00, until that is switched off below; then the line
    // has no price at all.
    EXPECT_EQ(Apply(), Result::ok);
    EXPECT_TRUE(hasConflict);
    EXPECT_EQ(PriceOf(line), "100.00");
    sale.SetUseBasePriceForConflictPriceRules(false);
    EXPECT_EQ(Apply(), Result::ok);
    EXPECT_EQ(PriceOf(line), "");
    // No rule matches Bob. The line still knows the price it had before the rules, and gets it
    // back although it was blank a moment ago.
    sale.GetHeader().SetName(ElementRef(EL_NAME, bob));
    EXPECT_EQ(Apply(), Result::ok);
    EXPECT_EQ(PriceOf(line), "100.00");

    // A price that comes to the item's cost is a change like any other.
    GiveCost(bolt, Money(30'00));
    sale.GetHeader().SetName(ElementRef(EL_NAME, ann));
    ASSERT_TRUE(CPriceRule(base, featurePlain).DeleteElement());
    // Both remaining rules start from the cost and do not exclude each other: 30.00 + 1.00 - 1.00
    // is 30.00 again. With the 100.00 of the typed line the sale comes to 130.00.
    AddRule("back", Money(-1'00), [](CPriceRule& rule) { rule.SetCalcMethod(CALC_FROM_COST); });
    EXPECT_FALSE(Result::Failed(Apply()));
    EXPECT_EQ(sale.GetHeader().GetForeignAmount(), Money(130'00));
}

TEST_F(ApplyingRulesTest, RulesStartFromThePriceThatWasSetLast) {
    const int rule = AddRule("tenth", Percentage(-10));
    CSalesItemTarget& line = sale.AddItemLine(ElementRef(EL_ITEM, bolt));
    line.SetQuantity(QntyCreate(BalType::negative, 1, 0));
    PriceRuleExecuter rules;
    // Taking the method as a parameter lets both ways of applying rules go through the same
    // checks. The total equals the price only while the line sells one piece.
    const auto priced = [&](ResultCode (PriceRuleExecuter::*apply)(CSalesItemTarget&)) {
        EXPECT_EQ((rules.*apply)(line), Result::ok);
        EXPECT_EQ(sale.GetHeader().GetForeignAmount(), line.GetUnitPrice());
        return PriceOf(line);
    };
    const auto apply = &PriceRuleExecuter::ApplyPriceRulesToTarget;
    const auto applyAgain = &PriceRuleExecuter::ReApplyPriceRulesToTarget;
    priced(apply);
    line.SetPrice(Money(100'00));
    EXPECT_EQ(priced(apply), "90.00");
    // A new item drops the rule's 90.00, and the line shows the 100.00 that the rule had started
    // from.
    line.SetItem(ElementRef(EL_ITEM, nut));
    EXPECT_EQ(PriceOf(line), "100.00");
    line.SetPrice(Money(40'00));
    EXPECT_EQ(priced(apply), "36.00");
    // Applying once more starts from 40.00 and not from the 36.00 already reached, which would
    // give 32.40.
    EXPECT_EQ(priced(applyAgain), "36.00");
    ASSERT_TRUE(CPriceRule(rule, featurePlain).DeleteElement());
    // With the rule gone the line returns to 40.00, the price set last, and the new quantity below
    // is multiplied by that: 3 times 40.00 is 120.00.
    EXPECT_EQ(priced(apply), "40.00");
    EXPECT_EQ(priced(applyAgain), "40.00");
    line.SetQuantity(QntyCreate(BalType::negative, 3, 0));
    EXPECT_EQ(line.GetForeignAmount(), Money(-120'00));
}

TEST_F(ApplyingRulesTest, ACostCountsInTheCurrencyOfTheSaleAndOnlyWhereThereIsOne) {
    GiveCost(bolt, Money(50'00));
    sale.GetCurrencyHelper()->SetExchangeRate(2);
    const CSalesItemTarget &line = Sell(bolt), &withoutCost = Sell(nut);
    // At a rate of 2 the cost of 50.00 is 25.00 in the currency of the sale. 20% more is 30.00,
    // and 2.50 more is 27.50, so the added amount itself is not converted. Nut has no cost, and
    // its price stays.
    for (const auto& [value, prices] :
         {std::pair{Percentage(20), "30.00 100.00"}, {Money(2'50), "27.50 100.00"}}) {
        const int rule = AddRule("over cost", value,
                                 [](CPriceRule& added) { added.SetCalcMethod(CALC_FROM_COST); });
        EXPECT_EQ(Apply(), Result::ok);
        EXPECT_EQ(PriceOf(line) + " " + PriceOf(withoutCost), prices);
        ASSERT_TRUE(CPriceRule(rule, featurePlain).DeleteElement());
    }
}

TEST_F(ApplyingRulesTest, WithoutAnyRuleTheCompanyFileIsNotAsked) {
    // Without this table a query for rules fails, as a later test shows. Success here means that
    // no such query was made, because no rule exists.
    EXPECT_OK(Db().Execute("DROP TABLE price_rule_items"));
    const CSalesItemTarget& line = Sell(bolt);
    EXPECT_EQ(Apply(), Result::ok);
    EXPECT_EQ(PriceOf(line), "100.00");
}

TEST_F(ApplyingRulesTest, AFailedQueryIsNoPlainPrice) {
    AddRule("tenth", Percentage(-10));
    CSalesItemTarget& failing = Sell(bolt);
    EXPECT_EQ(Apply(), Result::ok);
    // The second line takes no rules, and so succeeds.
    Sell(AddItem("Sum", ITEM_SUBTOTAL));
    EXPECT_OK(Db().Execute("DROP TABLE price_rule_items"));
    // The failing check has to be announced before the call that sets it off.
    failedChecks.Expect("pDQE->ExecuteQuery().Succeeded()");
    EXPECT_EQ(Apply(), Result::fail);
    // The line keeps the 90.00 from the last pricing that worked. Going back to 100.00 would look
    // as if no rule had matched.
    EXPECT_EQ(PriceOf(failing), "90.00");
    PriceRuleItems found;
    EXPECT_EQ(PriceRuleExecuter().GetPriceRuleResultsForItemAndCustomer(
                  found, bolt, ITEM_SERVICE, ann, GetSystemDate(), Money(100), {}, -1),
              Result::fail);
}

TEST_F(ApplyingRulesTest, NotesAreReadBackWhateverTheirTexts) {
    // The caret separates the fields of a note, so the one in this name has to be replaced, or the
    // note could not be taken apart again. It becomes a space, and an empty description is written
    // as a space too.
    AddRule("a^b", Percentage(-10));
    AddRule("c", Money(2'50), [](CPriceRule& rule) { rule.SetDesc("Rush"); });
    CSalesItemTarget& line = Sell(bolt);
    EXPECT_EQ(Apply(), Result::ok);
    PriceRuleExecuter rules;
    {
        // Commits fail while this object lives. The line must not be given the number of a note
        // that was not stored, so its number remains 0, and the same call succeeds once the block
        // has ended.
        const FailingCommits failing;
        EXPECT_EQ(rules.GetPriceRuleNoteIdForSalesTransaction(sale), Result::fail);
        EXPECT_EQ(line.GetPriceRuleNoteID(), 0);
    }
    EXPECT_EQ(rules.GetPriceRuleNoteIdForSalesTransaction(sale), Result::ok);
    Util::TString text;
    EXPECT_EQ(rules.GetPriceRuleNoteFromId(line.GetPriceRuleNoteID(), text), Result::ok);
    EXPECT_STREQ(text.c_str(), "1^1^a b^ ^10% Off Base Price^^1^c^Rush^2.50 Over Base Price^^");
    PriceRuleItems read;
    EXPECT_EQ(rules.GetPriceRuleDataFromNoteId(line.GetPriceRuleNoteID(), read), Result::ok);
    EXPECT_EQ(NamesOf(read), "a b c ");
    // No note has this number, and that is a failure, not an empty list.
    EXPECT_EQ(rules.GetPriceRuleDataFromNoteId(99, read), Result::fail);
}

TEST_F(ApplyingRulesTest, ANoteGoesWithTheLastLineThatHasIt) {
    // Joins the stored notes in the order of their numbers, so a single comparison shows both
    // their texts and how many there are.
    const auto stored = [] {
        std::string notes;
        DBMgr::Statement rows = Db().Prepare("SELECT note FROM price_rule_notes ORDER BY note_id");
        while (rows.Next()) notes += rows.GetText(0) + "|";
        return notes;
    };
    // The note records the rules that acted, so prices come first. The sale is saved last, with
    // the number of the note already on its lines.
    const auto priceAndNote = [](CSalesTransaction& priced) {
        PriceRuleExecuter rules;
        EXPECT_EQ(rules.ApplyPriceRulesToSalesTransaction(priced, true, nullptr), Result::ok);
        EXPECT_EQ(rules.GetPriceRuleNoteIdForSalesTransaction(priced), Result::ok);
        const CAccnt account(SPECIAL_OPENING_BALANCES, specialCreate, true, featurePlain);
        priced.GetHeader().SetAccnt(account);
        for (CSalesItemTarget* line : priced.GetItemLines()) line->SetAccnt(account);
        EXPECT_OK(priced.Save());
    };
    const std::string tenth = "1^1^tenth^ ^10% Off Base Price^^|";
    const int rule = AddRule("tenth", Percentage(-10));
    Sell(bolt);
    priceAndNote(sale);
    std::unique_ptr<CTransaction> copied;
    CTransaction::Create(sale.GetWhole(), new TXNConfirm, copied);
    auto& copy = dynamic_cast<CSalesTransaction&>(*copied);
    EXPECT_OK(copy.Save());
    // The copy refers to the same note as the sale, so there is still one note for the two of
    // them.
    EXPECT_EQ(stored(), tenth);

    CPriceRule renamed(rule, featurePlain);
    renamed.SetName("dime");
    ASSERT_EQ(renamed.Save(), Result::ok);
    priceAndNote(copy);
    // The rule's new name gives the copy a note of its own. The former note has to stay, because
    // the first sale still uses it.
    EXPECT_EQ(stored(), tenth + "1^1^dime^ ^10% Off Base Price^^|");
    EXPECT_OK(sale.GetMaster().Delete());
    // Deleting the first sale removes the last line with the former note, and that note goes with
    // it.
    EXPECT_EQ(stored(), "1^1^dime^ ^10% Off Base Price^^|");
    renamed.SetIsHidden(true);
    ASSERT_EQ(renamed.Save(), Result::ok);
    // The hidden rule no longer matches, so the copy is saved without a note, and the one it had
    // is removed as well.
    priceAndNote(copy);
    EXPECT_EQ(stored(), "");
}

}  // namespace
