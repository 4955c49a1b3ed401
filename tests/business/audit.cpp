#include "tests/business/audit.h"

#include <algorithm>
#include <set>
#include <tuple>
#include <vector>

#include "host/list_reading.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/choicebook/preference_table.h"
#include "platform/entrymill/posting.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/verify.h"

namespace {

using Texts = std::vector<std::string>;

// The first column of each row. A query that fails is a finding too.
Texts Ask(const std::string& sql) {
    Texts rows;
    DBMgr::Statement query = DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Prepare(sql);
    while (query.Next()) rows.push_back(query.GetText(0));
    if (query.GetStatus().Failed()) rows.push_back(query.GetStatus().GetMessage() + ": " + sql);
    return rows;
}

// The list that a column names, by the end of the column's name. The first that fits holds.
constexpr struct {
    std::string_view ending;
    const char* table;
} references[] = {
    {"account_id", "accounts"},
    {"_account", "accounts"},
    {"name_id", "names"},
    {"vendor_id", "names"},
    {"agency_id", "names"},
    {"supervisor_id", "names"},
    {"tax_agency", "names"},
    {"payee", "names"},
    {"root", "names"},
    {"customer_id", "names"},
    {"payroll_item_id", "payroll_items"},
    {"tax_id", "payroll_items"},
    {"item_id", "items"},
    {"member_id", "items"},
    {"component_id", "items"},
    {"class_id", "classes"},
    {"class", "classes"},
    {"terms_id", "terms"},
    {"ship_method_id", "ship_methods"},
    {"customer_type_id", "customer_types"},
    {"vendor_type_id", "vendor_types"},
    {"job_type_id", "job_types"},
    {"customer_message_id", "customer_messages"},
    {"payment_method_id", "payment_methods"},
    {"payment_template_id", "payment_templates"},
    {"template_id", "templates"},
    {"sales_rep_id", "sales_reps"},
    {"price_level_id", "price_levels"},
    {"billing_rate_level_id", "billing_rate_levels"},
    {"tax_code_id", "sales_tax_codes"},
    {"tax_code", "sales_tax_codes"},
    {"vehicle_id", "vehicles"},
    {"memorized_transaction_id", "memorized_transactions"},
    {"workers_comp_code_id", "workers_comp_codes"},
    {"pay_schedule_id", "pay_schedules"},
    {"unit_id", "units"},
    {"unit_set_id", "units"},
    {"currency", "currencies"},
    {"currency_id", "currencies"},
    {"site_id", "sites"},
    {"bin_id", "sites"},
    {"category_id", "item_categories"},
};

// These tell what has been, and may name what is gone since.
const std::set<std::string> histories{"audit_trail", "list_review", "master_categories",
                                      "entitlements"};

// Rows that belong to an element count while that isn't deleted.
constexpr struct {
    std::string_view beginning;
    const char *column, *owner;
} subRows[] = {
    {"employee_", "name_id", "names"},
    {"name_accounts", "name_id", "names"},
    {"ship_to_addresses", "name_id", "names"},
    {"item_members", "item_id", "items"},
    {"item_components", "item_id", "items"},
    {"payroll_item_taxes", "payroll_item_id", "payroll_items"},
    {"price_rule_values", "rule_id", "price_rules"},
    {"price_rule_items", "rule_id", "price_rules"},
};

std::string Living(const std::string& table) {
    return "(SELECT recnum FROM " + table + " WHERE NOT deleted)";
}

Texts QuestionsOnReferences(const std::string& table) {
    const Texts columns = Ask("SELECT name FROM pragma_table_info('" + table + "')");
    std::string counts = std::ranges::count(columns, "deleted") ? "NOT deleted" : "1";
    for (const auto& rows : subRows) {
        if (table.starts_with(rows.beginning)) counts = rows.column + (" IN " + Living(rows.owner));
    }
    Texts questions;
    for (const std::string& column : columns) {
        const auto named = std::ranges::find_if(
            references, [&](const auto& known) { return column.ends_with(known.ending); });
        if (named == std::end(references) && column != "parent") continue;
        // A flag, not the agency.
        if (column == "is_tax_agency") continue;
        const std::string list = column == "parent" ? table : named->table;
        // A price rule may keep the number of a deleted category, and then matches nothing.
        if (table == "price_rule_values" && list == "item_categories") continue;
        questions.push_back("SELECT DISTINCT '" + table + "." + column + " names ' || " + column +
                            " || ', which is gone' FROM " + table + " WHERE " + counts +
                            " AND typeof(" + column + ") = 'integer' AND " + column + " > 0 AND " +
                            column + " NOT IN " + Living(list));
    }
    return questions;
}

// That a figure of each element is the sum of a column of its posting lines, or of others.
std::string QuestionOnSum(const std::string& table, const std::string& figure,
                          const std::string& column, const std::string& lines,
                          const std::string& counted = IsPosting()) {
    const std::string sum = "(SELECT COALESCE(SUM(" + column + "), 0) FROM " +
                            transactionsWithLines + " WHERE " + counted + " AND " + lines + ")";
    return "SELECT '" + table + " ' || recnum || ' has ' || COALESCE(" + figure + ", 0) || ' as " +
           figure + ", its lines ' || " + sum + " FROM " + table +
           " AS kept WHERE NOT deleted AND COALESCE(" + figure + ", 0) <> " + sum;
}

// Where customers owe and vendors are owed.
std::string AccountsForDebts() {
    std::string accounts = "0";
    for (const std::string& recNum : Ask("SELECT recnum FROM accounts WHERE NOT deleted")) {
        const CAccnt account(std::stoi(recNum), featurePlain);
        const auto type = account.GetType();
        if (type == OvEnumerations::ACCNT_RECEIVABLE || type == OvEnumerations::ACCNT_PAYABLE ||
            account.IsSalesTaxAccount()) {
            accounts += ", " + recNum;
        }
    }
    return "(" + accounts + ")";
}

// A line for each row of the table, called `kept`, that meets the condition.
std::string Whoever(const std::string& table, const std::string& finding,
                    const std::string& condition) {
    return "SELECT '" + table + " ' || recnum || ' " + finding + "' FROM " + table +
           " AS kept WHERE NOT deleted AND (" + condition + ")";
}

std::string OfParent(const std::string& table, const std::string& value) {
    return "(SELECT " + value + " FROM " + table + " WHERE recnum = kept.parent)";
}

Texts QuestionsOnPlaces() {
    Texts questions{
        Whoever("names", "has another currency than its customer",
                "currency_id <> " + OfParent("names", "currency_id")),
        Whoever("names", "has the wrong root",
                "root <> COALESCE(" + OfParent("names", "IIF(root, root, recnum)") + ", 0)"),
    };
    for (const char* table : {"accounts", "names", "items"}) {
        questions.push_back(
            Whoever(table, "lies below another type", "type <> " + OfParent(table, "type")));
    }
    const Texts withLevels =
        Ask("SELECT tables.name FROM sqlite_master AS tables, pragma_table_info(tables.name) AS "
            "columns WHERE columns.name IN ('parent', 'sub_level') GROUP BY 1 HAVING COUNT(*) = 2");
    for (const std::string& table : withLevels) {
        questions.push_back(Whoever(table, "has the wrong level",
                                    "sub_level <> " + OfParent(table, "sub_level + 1")));
        // Transactions may be memorized under one name.
        if (table == "memorized_transactions") continue;
        questions.push_back(Whoever(table, "has the name of another",
                                    "EXISTS (SELECT 1 FROM " + table +
                                        " WHERE NOT deleted AND recnum < kept.recnum AND parent = "
                                        "kept.parent AND name = kept.name COLLATE NOCASE)"));
    }
    return questions;
}

// Names and accounts in a foreign currency have a second balance, and only lines in that currency.
Texts QuestionsOnCurrencies(const std::string& debts) {
    const std::string home =
        "(SELECT CAST(value AS INTEGER) FROM preferences WHERE name = "
        "'HomeCurrency')";
    Texts questions;
    for (const auto& [table, column, lines] :
         {std::tuple<std::string, std::string, std::string>{"accounts", "kept.currency",
                                                            "account_id = kept.recnum"},
          {"names", "kept.currency_id", "name_id = kept.recnum AND account_id IN " + debts}}) {
        const std::string isForeign = column + " NOT IN (0, " + home + ")";
        questions.push_back(QuestionOnSum(table, "balance",
                                          "IIF(" + isForeign + ", foreign_amount, amount)", lines));
        questions.push_back(Whoever(table, "has lines in another currency",
                                    isForeign + " AND EXISTS (SELECT 1 FROM " +
                                        transactionsWithLines + " WHERE " + lines +
                                        " AND transactions.currency_id <> " + column + ")"));
    }
    return questions;
}

// A site has what its bins have; each has an item site for whatever is there.
Texts QuestionsOnSites() {
    const std::string inStock =
        "account_id = (SELECT inventory_account_id FROM items WHERE recnum = item_id)";
    Texts questions{
        QuestionOnSum(
            "item_sites", "on_hand", "quantity",
            "item_id = kept.item_id AND kept.site_id IN (site_id, bin_id) AND " + inStock),
        "SELECT 'line ' || id || ' has a bin of another site' FROM transaction_lines WHERE bin_id "
        "> 0 AND site_id IS NOT (SELECT parent FROM sites WHERE recnum = bin_id)",
    };
    for (const std::string place : {"site", "bin"}) {
        questions.push_back(
            Whoever("items", "has stock at a " + place + " without an item site",
                    "EXISTS (SELECT 1 FROM transaction_lines AS line WHERE item_id = kept.recnum "
                    "AND " +
                        place +
                        "_id > 0 AND NOT EXISTS (SELECT 1 FROM item_sites WHERE NOT deleted AND "
                        "item_id = line.item_id AND site_id = line." +
                        place + "_id))"));
    }
    return questions;
}

// The average is rounded, and without any stock it is the last one.
Texts QuestionsOnStock() {
    const std::string ofItem = "item_id = kept.recnum", isStock = "inventory_account_id > 0 AND ";
    return {
        QuestionOnSum("items", "value_on_hand", "amount",
                      ofItem + " AND account_id = kept.inventory_account_id"),
        QuestionOnSum("items", "quantity_on_hand", "quantity",
                      ofItem + " AND account_id = kept.inventory_account_id"),
        Whoever("items", "has the wrong average cost",
                "quantity_on_hand <> 0 AND ABS(1.0 * average_cost * quantity_on_hand - 1.0 * "
                "value_on_hand * " +
                    std::to_string(BalType::unitsPerWhole) + ") > ABS(quantity_on_hand)"),
        Whoever("items", "has the wrong latest line",
                isStock +
                    "latest_line_number <> (SELECT COALESCE(MAX(transaction_lines.id), 0) FROM " +
                    transactionsWithLines + " WHERE " + ofItem + " AND " + IsPosting() + ")"),
    };
}

// What is on open orders and pending builds, in all and at each site.
Texts QuestionsOnPlans() {
    const auto isOf = [](int view) {
        return "memorized = 0 AND view_type = " + std::to_string(view);
    };
    const std::string isDue = " AND NOT manually_closed",
                      due = "MAX(ABS(quantity) - ABS(COALESCE(delivered_quantity, 0)), 0)",
                      isPending = " AND pending";
    const struct {
        const char *ofItem, *atSite;
        std::string quantity, counted;
    } figures[] = {
        {"quantity_on_order", "on_purchase_orders", due, isOf(TVIEW_PURCHORD) + isDue},
        {"quantity_on_sales_order", "on_sales_orders", due, isOf(TVIEW_SALESORDER) + isDue},
        {"quantity_to_be_built", "to_be_built", "MAX(quantity, 0)",
         isOf(TVIEW_BUILDASSEMBLY) + isPending},
        {"quantity_required_by_builds", "required_by_builds", "MAX(-quantity, 0)",
         isOf(TVIEW_BUILDASSEMBLY) + isPending},
    };
    Texts questions;
    for (const auto& [ofItem, atSite, quantity, counted] : figures) {
        questions.push_back(
            QuestionOnSum("items", ofItem, quantity, "item_id = kept.recnum", counted));
        questions.push_back(
            QuestionOnSum("item_sites", atSite, quantity,
                          "item_id = kept.item_id AND kept.site_id IN (site_id, bin_id)", counted));
    }
    return questions;
}

Texts QuestionsOnPreferences() {
    Texts questions;
    for (const Preference& preference : GetPreferences()) {
        if (preference.kind != Preference::element) continue;
        const std::string living = Living(EdListTypeToList(preference.list)->m_description.table);
        for (int slot = 0; slot < preference.CountValues(); ++slot) {
            questions.push_back(
                "SELECT 'the preference ' || name || ' names what is gone' FROM preferences WHERE "
                "name = '" +
                preference.GetNameOfValue(slot) +
                "' AND CAST(value AS INTEGER) > 0 AND CAST(value AS INTEGER) NOT IN " + living);
        }
    }
    return questions;
}

Texts QuestionsOnPrices() {
    const auto levelIsGone = [](const std::string& prices, const std::string& levels) {
        return "SELECT DISTINCT '" + prices + ".level_id names what is gone' FROM " + prices +
               " WHERE level_id NOT IN " + Living(levels);
    };
    return {levelIsGone("price_level_items", "price_levels"),
            levelIsGone("billing_rate_items", "billing_rate_levels")};
}

}  // namespace

std::string AuditBooks() {
    const std::string debts = AccountsForDebts();
    Texts questions{
        "SELECT integrity_check FROM pragma_integrity_check WHERE integrity_check <> 'ok'",
        "SELECT 'transaction ' || transaction_id || ' adds up to ' || SUM(amount) FROM " +
            std::string(transactionsWithLines) + " WHERE " + IsPosting() +
            " GROUP BY transaction_id HAVING SUM(amount) <> 0",
        QuestionOnSum("accounts", "balance_home", "amount", "account_id = kept.recnum"),
        QuestionOnSum("names", "home_balance", "amount",
                      "name_id = kept.recnum AND account_id IN " + debts),
        QuestionOnSum("names", "estimate_total", "COALESCE(foreign_amount, amount)",
                      "name_id = kept.recnum AND is_header <> 0 AND NOT manually_closed",
                      "memorized = 0 AND view_type = " + std::to_string(TVIEW_ESTIMATE)),
    };
    for (const Texts& more :
         {QuestionsOnStock(), QuestionsOnPlaces(), QuestionsOnCurrencies(debts), QuestionsOnSites(),
          QuestionsOnPlans(), QuestionsOnPreferences(), QuestionsOnPrices()}) {
        questions.insert(questions.end(), more.begin(), more.end());
    }
    for (const std::string& table : Ask("SELECT name FROM sqlite_master WHERE type = 'table'")) {
        if (histories.contains(table)) continue;
        for (std::string& question : QuestionsOnReferences(table)) questions.push_back(question);
    }

    std::string findings;
    for (const std::string& question : questions) {
        for (const std::string& finding : Ask(question)) findings += finding + "\n";
    }
    for (EdListTag* list : AllLists()) {
        if (EdListVerify(list, false) == 0) continue;
        findings += std::string("verifying ") + list->m_description.table + " finds damage\n";
    }
    return findings;
}
