/*
 * Describes in SQL what the stored figures of lists have to be, and compares them with what the
 * file holds. The Figures functions each return entries that pair a column with an expression over
 * the lines, items or preferences. FindWrongFigures turns each entry into a query and collects the
 * rows that differ by more than the allowed rounding. AskBooks runs the SQL for this and for the
 * audit. The company has to be open before the figures are put together, because AccountsForDebts
 * already reads the accounts.
 */
#include "tests/business/kept_figures.h"

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem_kinds.h"
#include "lists/items/el_citem_record.h"
#include "platform/entrymill/item_types.h"
#include "platform/entrymill/posting.h"
#include "platform/filewarden/company_file.h"

using namespace OvEnumerations;

namespace {

using Figures = std::vector<KeptFigure>;

const std::string unitsPerWhole = std::to_string(BalType::unitsPerWhole);

// Gives a subquery on transactions joined with their lines. The condition on lines may refer to
// the outer row as kept, and the one on transactions is by default that they post. Estimates,
// orders and builds pass their own.
std::string FromLines(const std::string& figure, const std::string& lines,
                      const std::string& counted = IsPosting()) {
    return "(SELECT " + figure + " FROM " + transactionsWithLines + " WHERE " + counted + " AND " +
           lines + ")";
}
std::string SumOf(const std::string& column, const std::string& lines,
                  const std::string& counted = IsPosting()) {
    return FromLines("SUM(" + column + ")", lines, counted);
}

// Names and accounts in a foreign currency have their balance in that, and a second one.
Figures FiguresOfBalances() {
    const std::string home =
        "(SELECT CAST(value AS INTEGER) FROM preferences WHERE name = 'HomeCurrency')";
    // An element with currency 0 or the home currency sums amount, another one foreign_amount. A
    // Canadian customer with one invoice of 200 thus has 200 as balance, and its worth in home
    // currency as home_balance.
    const auto amountIn = [&](const std::string& currency) {
        return "IIF(" + currency + " NOT IN (0, " + home + "), foreign_amount, amount)";
    };
    const std::string ofAccount = "account_id = kept.recnum";
    // A sale may name the customer on its income line too. Without the limit to accounts for
    // debts, that line would cancel the receivable.
    const std::string ofName = "name_id = kept.recnum AND account_id IN " + AccountsForDebts();
    // The estimate total takes only header lines, since the two lines of an estimate, 200 and -200
    // in the sample, would add up to nothing. Groups of memorized transactions have no transaction
    // of their own and are left out.
    return {
        {"memorized_transactions", "amount",
         "(SELECT foreign_amount FROM transaction_lines WHERE is_header <> 0 AND "
         "transaction_lines.transaction_id = kept.transaction_id)",
         "NOT is_group"},
        {"accounts", "balance_home", SumOf("amount", ofAccount)},
        {"accounts", "balance", SumOf(amountIn("kept.currency"), ofAccount)},
        {"names", "home_balance", SumOf("amount", ofName)},
        {"names", "balance", SumOf(amountIn("kept.currency_id"), ofName)},
        {"names", "estimate_total",
         SumOf("COALESCE(foreign_amount, amount)",
               "name_id = kept.recnum AND is_header <> 0 AND NOT manually_closed",
               "memorized = 0 AND view_type = " + std::to_string(TVIEW_ESTIMATE))},
    };
}

// Without any stock the average cost is the last one.
Figures FiguresOfStock() {
    const std::string ofItem = "item_id = kept.recnum";
    // Only lines on the item's inventory account are stock. The same item also stands on lines for
    // income and costs, whose quantities and amounts must not count.
    const std::string inStock = ofItem + " AND account_id = kept.inventory_account_id";
    // The average follows from the two kept figures beside it, not from the lines. With 100000
    // units for a whole, a value of 3000000 and a quantity of 400000 give 750000, or 7.5 apiece.
    // The factor 1.0 prevents a division in whole numbers, and one unit of rounding is allowed. At
    // an item site, a line in a bin counts for the bin and again for its site.
    return {
        {"items", "value_on_hand", SumOf("amount", inStock)},
        {"items", "quantity_on_hand", SumOf("quantity", inStock)},
        {"items", "average_cost", "1.0 * value_on_hand / quantity_on_hand * " + unitsPerWhole,
         "quantity_on_hand <> 0", 1},
        {"items", "latest_line_number", FromLines("MAX(transaction_lines.id)", ofItem),
         "inventory_account_id > 0"},
        {"item_sites", "on_hand",
         SumOf("quantity",
               "item_id = kept.item_id AND kept.site_id IN (site_id, bin_id) AND account_id = "
               "(SELECT inventory_account_id FROM items WHERE recnum = item_id)")},
    };
}

// What is on open orders and pending builds, in all and at each site.
Figures FiguresOfPlans() {
    // Memorized templates have the same view types as real orders and builds, so they are excluded
    // here.
    const auto isOf = [](int view) {
        return "memorized = 0 AND view_type = " + std::to_string(view);
    };
    const std::string isDue = " AND NOT manually_closed", isPending = " AND pending";
    // With two arguments, MAX picks the larger value within a row instead of summing up over rows.
    // ABS makes sales orders, whose quantities are negative, work like purchase orders: -3 with -1
    // delivered leaves 2. Delivering more than was ordered leaves 0, so it can't reduce what other
    // lines still need.
    const std::string due = "MAX(ABS(quantity) - ABS(COALESCE(delivered_quantity, 0)), 0)";
    // A build has both directions in its lines, told apart by sign: 2 gates are to be built, and
    // -12 boards are 12 required.
    const struct {
        const char *ofItem, *atSite;
        std::string quantity, counted;
    } plans[] = {
        {"quantity_on_order", "on_purchase_orders", due, isOf(TVIEW_PURCHORD) + isDue},
        {"quantity_on_sales_order", "on_sales_orders", due, isOf(TVIEW_SALESORDER) + isDue},
        {"quantity_to_be_built", "to_be_built", "MAX(quantity, 0)",
         isOf(TVIEW_BUILDASSEMBLY) + isPending},
        {"quantity_required_by_builds", "required_by_builds", "MAX(-quantity, 0)",
         isOf(TVIEW_BUILDASSEMBLY) + isPending},
    };
    Figures figures;
    for (const auto& [ofItem, atSite, quantity, counted] : plans) {
        figures.push_back({"items", ofItem, SumOf(quantity, "item_id = kept.recnum", counted)});
        // The same sum for one place. An item site's site_id may be that of a site or of a bin, so
        // it is compared with both columns of the line.
        figures.push_back(
            {"item_sites", atSite,
             SumOf(quantity, "item_id = kept.item_id AND kept.site_id IN (site_id, bin_id)",
                   counted)});
    }
    return figures;
}

// In the file 10 % are ten units of BalType.
const std::string hundredPercent = std::to_string(100 * BalType::unitsPerWhole) + ".0";

// The form of an amount is kept in a column beside it, with one bit for a percentage. In SQL, NOT
// binds less tightly than a comparison, so a NOT put before this text negates the whole of it.
std::string IsPercentage(const std::string& amount) {
    return "(" + amount + "_form & " + std::to_string(BalType::percentage) + ") <> 0";
}

std::string WithTax(const std::string& net, const std::string& code, const std::string& tax) {
    // A net price of 50 with a tax of 8 % has to give 50 * 1.08 = 54. Without a code, or with one
    // that isn't taxable, the subquery is NULL, COALESCE makes it 0 and the net amount stays. The
    // divisor is written with a decimal point, so the rate isn't cut down to a whole number.
    return net +
           " * (1 + COALESCE((SELECT tax.sales_price FROM sales_tax_codes AS code JOIN items "
           "AS tax ON tax.recnum = code." +
           tax + " WHERE code.recnum = kept." + code + " AND code.taxable), 0) / " +
           hundredPercent + ")";
}

// Other types keep what was entered in their form for an earlier one.
std::string HasTaxedAmounts() {
    // The result ends in AND, so the caller has to put another condition after it.
    std::string types;
    for (int type = 0; type < std::ssize(ItemKind::traits); ++type) {
        if (!ItemKind::Has(static_cast<ItemTypeType>(type), ItemKind::taxCode)) continue;
        types += (types.empty() ? "" : ", ") + std::to_string(type);
    }
    return "type IN (" + types + ") AND ";
}

// In the smallest units of BalType.
constexpr int halfACent = BalType::unitsPerWhole / 200;

// Older programs have set only the amounts without tax. A markup may have made the price, which is
// in whole cents. A negative price, as of a discount, counts as none there.
Figures FiguresOfTaxesAndMarkups() {
    // What the price would be by the kept markup: a cost of 20 gives 30 with 50 %, and 25 with a
    // markup of 5 as an amount.
    const std::string priceOfMarkup = "unit_cost + IIF(" + IsPercentage("markup") +
                                      ", unit_cost * markup / " + hundredPercent + ", markup)";
    const std::string price = "MAX(sales_price, 0)";
    // In a tax group, LAG fetches the rate of the member before. Rates of 5 and 10, the second
    // charged on top of the first, make 5 + 10 * 1.05 = 15.5. A markup is compared only when it
    // misses the price by more than half a cent. With a cost of 3, a price of 4 and a markup of
    // 33.33 %, it gives 3.9999, so the rounded markup is accepted.
    return {
        {"items", "gross_sales_price",
         WithTax("sales_price", "sales_tax_code_id", "sales_tax_item_id"),
         HasTaxedAmounts() + "gross_sales_price <> 0 AND NOT " + IsPercentage("sales_price"), 2},
        {"items", "gross_unit_cost",
         WithTax("unit_cost", "purchase_tax_code_id", "purchase_tax_item_id"),
         HasTaxedAmounts() + "gross_unit_cost <> 0", 2},
        // An agency may charge its tax on top of the one before.
        {"items", "sales_price",
         "(SELECT SUM(rate * IIF(is_tax_on_tax, 1 + COALESCE(earlier, 0) / " + hundredPercent +
             ", 1)) FROM (SELECT tax.sales_price AS rate, agency.is_tax_on_tax, LAG("
             "tax.sales_price) OVER (ORDER BY item_members.place) AS earlier FROM item_members "
             "JOIN "
             "items AS tax ON tax.recnum = member_id LEFT JOIN names AS agency ON agency.recnum = "
             "tax.tax_agency_id WHERE item_members.item_id = kept.recnum))",
         "type = " + std::to_string(ITEM_SALES_TAX_GROUP), 1},
        {"items", "markup",
         "IIF(" + IsPercentage("markup") + ", (" + price + " - unit_cost) * " + hundredPercent +
             " / unit_cost, " + price + " - unit_cost)",
         "markup <> 0 AND sales_price <> 0 AND unit_cost <> 0 AND ABS(" + price + " - (" +
             priceOfMarkup + ")) > " + std::to_string(halfACent),
         1},
    };
}

// The cost of an assembly is in whole cents.
Figures FiguresOfPrices() {
    const std::string isAssembly = "type = " + std::to_string(ITEM_ASSEMBLY);
    // Serves as a truth value: the preference decides for those assemblies that leave the choice
    // to the company.
    const std::string usual =
        "(SELECT CAST(value AS INTEGER) FROM preferences WHERE name = 'CostOverride')";
    // Cost and quantity are both in units of BalType, so their product has to be divided by the
    // units once: 3 pieces at 4 are 300000 * 400000 / 100000 = 1200000, or 12. Half a cent may be
    // missing, because the kept cost is rounded to cents.
    return {
        {"items", "unit_cost",
         "(SELECT SUM(1.0 * part.unit_cost * quantity) / " + unitsPerWhole +
             " FROM item_components JOIN items AS part ON part.recnum = component_id WHERE "
             "item_id = kept.recnum)",
         isAssembly + " AND CASE assembly_cost WHEN " + std::to_string(assemblyCostAsCompany) +
             " THEN " + usual +
             " ELSE assembly_cost = " + std::to_string(assemblyCostOfComponents) + " END",
         halfACent},
    };
}

}  // namespace

std::vector<KeptFigure> GetKeptFigures() {
    Figures all;
    for (const Figures& figures : {FiguresOfBalances(), FiguresOfStock(), FiguresOfPlans(),
                                   FiguresOfPrices(), FiguresOfTaxesAndMarkups()}) {
        all.insert(all.end(), figures.begin(), figures.end());
    }
    return all;
}

std::string FindWrongFigures() {
    std::string findings;
    for (const auto& [table, column, follows, whose, rounding] : GetKeptFigures()) {
        // A missing figure counts as 0 on both sides, since SUM over no lines gives NULL, and an
        // element without lines may have kept either NULL or 0.
        const std::string has = "COALESCE(" + column + ", 0)";
        const std::string right = "COALESCE(" + follows + ", 0)";
        // One query checks a figure for the whole table, limited to the living rows that keep it.
        // A finding reads like "items 12 has 500000 as quantity_on_hand, right is 700000".
        for (const std::string& finding :
             AskBooks("SELECT '" + table + " ' || recnum || ' has ' || " + has + " || ' as " +
                      column + ", right is ' || " + right + " FROM " + table +
                      " AS kept WHERE NOT deleted AND (" + whose + ") AND ABS(" + has + " - " +
                      right + ") > " + std::to_string(rounding))) {
            findings += finding + "\n";
        }
    }
    return findings;
}

std::string AccountsForDebts() {
    // Starting with 0 keeps the list valid when no account fits, and spares a case for the first
    // comma. The result looks like (0, 4, 9).
    std::string accounts = "0";
    for (const std::string& recNum : AskBooks("SELECT recnum FROM accounts WHERE NOT deleted")) {
        // Whether an account is for sales tax is asked of the library, so the accounts are gone
        // through one by one instead of by a condition in SQL.
        const CAccnt account(std::stoi(recNum), featurePlain);
        if (account.GetType() == ACCNT_RECEIVABLE || account.GetType() == ACCNT_PAYABLE ||
            account.IsSalesTaxAccount()) {
            accounts += ", " + recNum;
        }
    }
    return "(" + accounts + ")";
}

std::vector<std::string> AskBooks(const std::string& sql) {
    std::vector<std::string> rows;
    DBMgr::Statement query = DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Prepare(sql);
    while (query.Next()) rows.push_back(query.GetText(0));
    // The message comes with its SQL, after any rows read before the failure, so that a finding
    // tells which query it belongs to.
    if (query.GetStatus().Failed()) rows.push_back(query.GetStatus().GetMessage() + ": " + sql);
    return rows;
}
