/*
 * Compares the time to price one sale of 100 lines among 100 rules with that among 10,000.
 * AddRuledItem gives each item a rule that takes 1 off its price, and the sale holds the first 100
 * items, so the rules added later are for items it does not have. The few rules must be measured
 * first, because the same company is then filled up. The ratio is printed beside its goal, but
 * missing it stops nothing.
 */
#include "bench/price_rules.h"

#include <cstdio>

#include "bench/figures.h"
#include "lists/items/el_citem.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/priceruleexecuter.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/hostframe/company.h"

namespace {

constexpr int lines = 100, manyRules = 10'000, rounds = 21;

// A new item with a rule of its own.
int AddRuledItem() {
    // Kept between calls, so that the names go on from "Number 101" in the second filling.
    static int count = 0;
    const std::string name = "Number " + std::to_string(++count);
    CItem item(0, featurePlain);
    item.SetName(name.c_str(), {});
    item.SetType(OvEnumerations::ITEM_SERVICE);
    Check(item.WriteToDisk(), "Adding an item");
    CPriceRule rule(0, featurePlain);
    rule.SetName(name.c_str());
    rule.SetPRValue(BalCreate(BalType::negative, 1, 0));
    rule.SetEntityTypeId(0, PriceCondition::items);
    rule.SetEntityColumnId(0, PriceCondition::chosen);
    rule.SetEntityId(0, 0, item.GetRecNum());
    Check(rule.WriteToDisk(), "Adding a rule");
    return item.GetRecNum();
}

}  // namespace

void MeasurePriceRules(const std::string& folder) {
    Check(CreateCompany(folder + "/rules.ovw", "bench").Succeeded(), "Making the company file");
    Check(PrefsChange([](PrefsTag& preferences) {
              preferences.SetEnhancedPricing(true);
              preferences.SetRequireAccnts(false);
          }).Succeeded(),
          "Turning price rules on");
    {
        CSalesTransaction sale(TVIEW_INVOICE, new TXNConfirm);
        sale.SetDate(GetSystemDate());
        for (int line = 0; line < lines; ++line) {
            sale.AddItemLine(ElementRef(OvEnumerations::EL_ITEM, AddRuledItem()))
                .SetPrice(BalCreate(BalType::positive, 10, 0));
        }
        const auto price = [&](int) {
            // The same sale is priced again in each round and must stay at 9: a rule applied to
            // its own result would give 8 the second time.
            Check(PriceRuleExecuter().ApplyPriceRulesToSalesTransaction(sale, true, nullptr) == 0 &&
                      sale.GetLine(0).GetUnitPrice() == BalCreate(BalType::positive, 9, 0),
                  "Pricing");
        };
        const double amongFew = Measure(rounds, price);
        // One transaction around the 9,900 further items and their rules, instead of one for each
        // write.
        DBMgr::DMTransactionHelper filling;
        for (int rule = lines; rule < manyRules; ++rule) AddRuledItem();
        Check(filling.Commit().Succeeded(), "Filling");
        std::printf("\nPriceRules: %d lines among %d rules / among %d: %.2fx (goal: at most 3x)\n",
                    lines, manyRules, lines, Measure(rounds, price) / amongFew);
    }
    CloseCompany();
}
