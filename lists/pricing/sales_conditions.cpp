// What the lists know about selling something to a customer, for sales that code makes.
#include "platform/entryline/sales_conditions.h"

#include "lists/currency/home_currency.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/priceruleexecuter.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "lists/units/el_cunit.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/row_value.h"

using namespace OvEnumerations;

namespace {

// The particular result code is dropped: a failure of whatever kind becomes one general message,
// and codes that aren't failures become an empty status.
Util::Status StatusOfRules(ResultCode result) {
    return Result::Failed(result)
               ? Util::Status(Result::fail, "The price rules couldn't be applied.")
               : Util::Status();
}

// Inheritance and overrides are private, so callers reach these methods only through
// SalesConditions.
class ConditionsOfLists final : SalesConditions {
    // Jobs have a sales rep, custom fields and a price level of their own. Their terms and taxes
    // are those of the customer.
    CustomerConditions OfCustomer(const ElementRef& customer) const override {
        CustomerConditions conditions;
        // A record number that isn't in the name list gives blank conditions, and no CName is made
        // for it.
        if (!EdListHasElement(GetNameListPtr(), customer.GetRecNum())) return conditions;
        const CName name(customer.GetRecNum(), featurePlain);
        const CName& root = name.GetParentRoot();
        conditions.terms = root.GetTerms();
        conditions.salesTaxCode = root.GetSalesTaxCode();
        conditions.salesRep = name.GetRep();
        for (std::int16_t field = 0; field < CName::customFieldCount; ++field) {
            const std::string text = name.GetCustFieldData(field);
            // A filled field is stored under its own number, so blank ones before it don't shift
            // it: text in field 3 alone goes to place 3.
            if (!text.empty()) conditions.customFields[field] = {field, text};
        }
        return conditions;
    }

    DateType32 GetDueDate(const ElementRef& terms, DateType32 date) const override {
        // Without terms or without a date, the result is a date in its default state.
        DateType32 due;
        if (terms.IsValid() && date.IsSet())
            CTerm(terms.GetRecNum(), featurePlain).CalculateDueDate(&due, date);
        return due;
    }

    // Starts with the item's sales price and lets the price level of the name on the sale replace
    // it. The price leaves in one of two ways: one that a level gives in the sale's own currency
    // is returned as it stands, while the others are converted at the sale's exchange rate on the
    // last line.
    BalType GetPrice(const ElementRef& sold, const CTransaction& sale) const override {
        const MasterType& header = sale.GetMaster();
        BalType price = GetRowValue<BalType>(sold, "sales_price");
        const int chosen = GetRowValue<int>(sale.GetHeader().GetName(), "price_level_id");
        if (chosen != 0 && Preferences().GetPriceLevelActive()) {
            const CItem item(sold.GetRecNum(), featurePlain);
            const CPriceLevel level(chosen, featurePlain);
            // A missing currency counts as the home currency on both sides, so a level without one
            // matches a sale in the home currency.
            const bool isOfSale = OrHomeCurrency(level.GetCurrencyId()) ==
                                  OrHomeCurrency(header.GetCurrency().GetRecNum());
            if (level.GetType() == PRICELEVEL_FIXED) {
                // This price isn't returned at once but still goes through the conversion below,
                // whatever the level's currency is.
                price = item.GetSalesPriceUsingPriceLevel(&level);
            } else if (isOfSale && CItem::IsPriceLevelActiveForThisItemType(item.GetType())) {
                // GetItemPrice writes into price. Returning here skips the conversion, which would
                // otherwise apply the exchange rate to an amount that is already in the sale's
                // currency.
                const bool isPriced = !Result::Failed(level.GetItemPrice(sold.GetRecNum(), price));
                // No sale takes one that can't be read.
                if (isPriced || !ValidateAmount(price)) return price;
            }
        }
        return InForeignCurrency(price, header.GetExchangeRate());
    }

    std::vector<GroupLine> GetLinesOfGroup(const ElementRef& item) const override {
        std::vector<GroupLine> lines;
        const CItem group(item.GetRecNum(), featurePlain);
        // Items of other types have no lines, and the list stays empty.
        if (group.GetType() != ITEM_GROUP && group.GetType() != ITEM_SALES_TAX_GROUP) return lines;
        for (short line = 0; line < group.GetSubCount(); ++line) {
            if (const CItem& member = group.GetSubItem(line); member.IsValid())
                lines.push_back({member, group.GetGroupQty(line), group.GetSubUnit(line)});
        }
        // An item group is closed by a line of its own, without quantity or unit, even when no
        // member was valid. A sales tax group gets no such line.
        if (group.GetType() == ITEM_GROUP)
            lines.push_back({ElementRef(EL_ITEM, endOfGroupItem), {}, ElementRef(EL_UNIT)});
        return lines;
    }

    Util::Status ApplyPriceRules(CSalesTransaction& sale) const override {
        return StatusOfRules(PriceRuleExecuter().ApplyPriceRulesToItemPrices(sale));
    }
    Util::Status NotePriceRules(CSalesTransaction& sale) const override {
        return StatusOfRules(PriceRuleExecuter().GetPriceRuleNoteIdForSalesTransaction(sale));
    }
} conditionsOfLists;

}  // namespace
