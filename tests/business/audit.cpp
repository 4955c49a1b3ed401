/*
 * Builds a list of SQL questions on the open company file, runs them and returns what they find as
 * lines of text. The Questions functions write the SQL, partly from the file's own schema and from
 * the table of preferences, and a sound file answers with no rows. AuditBooks gathers these
 * questions, puts the wrong figures first, then the answers, and ends with the library's own
 * verification of its lists. A company has to be open before any of it is called, since even the
 * writing of the questions reads from the file.
 */
#include "tests/business/audit.h"

#include <algorithm>
#include <set>
#include <tuple>
#include <vector>

#include "host/list_reading.h"
#include "platform/choicebook/preference_table.h"
#include "platform/entrymill/posting.h"
#include "platform/rollbook/verify.h"
#include "tests/business/kept_figures.h"

namespace {

using Texts = std::vector<std::string>;

// The list that a column names, by the end of the column's name. The first that fits holds.
constexpr struct {
    // A longer ending has to stand before a shorter one that it contains. So payroll_item_id comes
    // before item_id, and payment_template_id before template_id; the other way round, payroll
    // items would be looked up among items.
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
    // This is a prefix, so "employee_" covers each table whose name starts that way. The column
    // holds the recnum of the owner in the owner's table.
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

// A deleted row stays in its table with a flag, so the mere presence of a recnum proves nothing.
// The parentheses let the result follow IN directly.
std::string Living(const std::string& table) {
    return "(SELECT recnum FROM " + table + " WHERE NOT deleted)";
}

// Gives one question for each column of the table that names an element. Nothing is checked yet;
// the SQL is run by AuditBooks.
Texts QuestionsOnReferences(const std::string& table) {
    const Texts columns = AskBooks("SELECT name FROM pragma_table_info('" + table + "')");
    // In a table without a deleted column the condition is 1, so that its rows all count.
    std::string counts = std::ranges::count(columns, "deleted") ? "NOT deleted" : "1";
    for (const auto& rows : subRows) {
        // The owner's condition replaces the one above. For name_accounts it becomes name_id IN
        // the living names, so what a deleted name leaves behind isn't reported.
        if (table.starts_with(rows.beginning)) counts = rows.column + (" IN " + Living(rows.owner));
    }
    Texts questions;
    for (const std::string& column : columns) {
        const auto named = std::ranges::find_if(
            references, [&](const auto& known) { return column.ends_with(known.ending); });
        // A parent is in the same table as its child, so it can't have a fixed entry among the
        // references and is let through here.
        if (named == std::end(references) && column != "parent") continue;
        // A flag, not the agency.
        if (column == "is_tax_agency") continue;
        const std::string list = column == "parent" ? table : named->table;
        // A price rule may keep the number of a deleted category, and then matches nothing.
        if (table == "price_rule_values" && list == "item_categories") continue;
        // Zero stands for no reference, and text in a column that merely has a fitting name is
        // passed over by typeof. DISTINCT gives one line for each missing number, however many
        // rows have it, such as "items.class_id names 7, which is gone".
        questions.push_back("SELECT DISTINCT '" + table + "." + column + " names ' || " + column +
                            " || ', which is gone' FROM " + table + " WHERE " + counts +
                            " AND typeof(" + column + ") = 'integer' AND " + column + " > 0 AND " +
                            column + " NOT IN " + Living(list));
    }
    return questions;
}

// A line for each row of the table, called `kept`, that meets the condition.
std::string Whoever(const std::string& table, const std::string& finding,
                    const std::string& condition) {
    // The alias lets a subquery in the condition refer to the outer row, even where it reads the
    // same table. A finding reads like "accounts 12 has the wrong level".
    return "SELECT '" + table + " ' || recnum || ' " + finding + "' FROM " + table +
           " AS kept WHERE NOT deleted AND (" + condition + ")";
}

// Gives NULL when no row has the parent's number. A comparison with NULL isn't true, so such a row
// isn't reported unless the caller turns the NULL into a value.
std::string OfParent(const std::string& table, const std::string& value) {
    return "(SELECT " + value + " FROM " + table + " WHERE recnum = kept.parent)";
}

Texts QuestionsOnPlaces() {
    // The root is the topmost name. With job 9 under job 5 under customer 2, customer 2 has root
    // 0, so job 5 must have 2, the recnum of its parent; job 9 must have 2 as well, the root of
    // its parent. COALESCE demands 0 of a name without a parent.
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
    // Looks for tables that have both columns: each match gives a row, and a count of 2 means that
    // parent and sub_level are both there. A new list with levels is thus checked without being
    // named here.
    const Texts withLevels = AskBooks(
        "SELECT tables.name FROM sqlite_master AS tables, pragma_table_info(tables.name) AS "
        "columns WHERE columns.name IN ('parent', 'sub_level') GROUP BY 1 HAVING COUNT(*) = 2");
    for (const std::string& table : withLevels) {
        questions.push_back(Whoever(table, "has the wrong level",
                                    "sub_level <> " + OfParent(table, "sub_level + 1")));
        // Transactions may be memorized under one name.
        if (table == "memorized_transactions") continue;
        // Comparing only with smaller recnums gives one line for a pair, on the later of the two.
        // The same name under another parent is allowed, and upper and lower case count as equal.
        questions.push_back(Whoever(table, "has the name of another",
                                    "EXISTS (SELECT 1 FROM " + table +
                                        " WHERE NOT deleted AND recnum < kept.recnum AND parent = "
                                        "kept.parent AND name = kept.name COLLATE NOCASE)"));
    }
    return questions;
}

// Names and accounts in a foreign currency have only lines in that.
Texts QuestionsOnCurrencies() {
    // This stays a subquery inside each question. The cast is needed to compare the preference's
    // value with the numbers in the currency columns.
    const std::string home =
        "(SELECT CAST(value AS INTEGER) FROM preferences WHERE name = 'HomeCurrency')";
    Texts questions;
    // For an account all its lines count. For a name only those on accounts for debts do, as its
    // other lines aren't part of its balance.
    for (const auto& [table, column, lines] :
         {std::tuple<std::string, std::string, std::string>{"accounts", "currency",
                                                            "account_id = kept.recnum"},
          {"names", "currency_id",
           "name_id = kept.recnum AND account_id IN " + AccountsForDebts()}}) {
        // Elements with currency 0 or the home currency are left out, so they may have lines in
        // several currencies.
        questions.push_back(Whoever(table, "has lines in another currency",
                                    column + " NOT IN (0, " + home +
                                        ") AND EXISTS (SELECT 1 FROM " + transactionsWithLines +
                                        " WHERE " + lines +
                                        " AND transactions.currency_id <> kept." + column + ")"));
    }
    return questions;
}

// Each site and bin has an item site for whatever is there.
Texts QuestionsOnSites() {
    // IS NOT treats a NULL on one side as a difference, so a line with a bin but without a site is
    // found. With <> the comparison would be NULL and the line would pass.
    Texts questions{
        "SELECT 'line ' || id || ' has a bin of another site' FROM transaction_lines WHERE bin_id "
        "> 0 AND site_id IS NOT (SELECT parent FROM sites WHERE recnum = bin_id)",
    };
    // The word serves both in the finding and as the start of the column, site_id or bin_id. An
    // item site keeps either of them in its own site_id, so a line in a bin needs two item sites.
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

Texts QuestionsOnPreferences() {
    Texts questions;
    for (const Preference& preference : GetPreferences()) {
        // Other kinds of preferences hold plain values, which would be mistaken for record numbers
        // here.
        if (preference.kind != Preference::element) continue;
        const std::string living = Living(EdListTypeToList(preference.list)->m_description.table);
        // A preference may have several values, each stored under its own name, so each gets its
        // own question.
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
    // A plain level_id fits none of the endings in the references, because the list it means
    // depends on the table. Hence these two tables are asked about separately.
    const auto levelIsGone = [](const std::string& prices, const std::string& levels) {
        return "SELECT DISTINCT '" + prices + ".level_id names what is gone' FROM " + prices +
               " WHERE level_id NOT IN " + Living(levels);
    };
    return {levelIsGone("price_level_items", "price_levels"),
            levelIsGone("billing_rate_items", "billing_rate_levels")};
}

}  // namespace

std::string AuditBooks() {
    // SQLite answers its integrity check with the single row 'ok' for a sound file, which is
    // filtered out. Then the lines of each posting transaction have to cancel out, as 900 and -900
    // do.
    Texts questions{
        "SELECT integrity_check FROM pragma_integrity_check WHERE integrity_check <> 'ok'",
        "SELECT 'transaction ' || transaction_id || ' adds up to ' || SUM(amount) FROM " +
            std::string(transactionsWithLines) + " WHERE " + IsPosting() +
            " GROUP BY transaction_id HAVING SUM(amount) <> 0",
    };
    for (const Texts& more : {QuestionsOnPlaces(), QuestionsOnCurrencies(), QuestionsOnSites(),
                              QuestionsOnPreferences(), QuestionsOnPrices()}) {
        questions.insert(questions.end(), more.begin(), more.end());
    }
    // The tables come from the file itself, so a new table is audited as soon as its columns have
    // names that the references know.
    for (const std::string& table :
         AskBooks("SELECT name FROM sqlite_master WHERE type = 'table'")) {
        if (histories.contains(table)) continue;
        for (std::string& question : QuestionsOnReferences(table)) questions.push_back(question);
    }

    std::string findings = FindWrongFigures();
    for (const std::string& question : questions) {
        // A question that can't be run gives its error as a row, so a renamed column makes the
        // audit fail instead of passing unnoticed.
        for (const std::string& finding : AskBooks(question)) findings += finding + "\n";
    }
    for (EdListTag* list : AllLists()) {
        if (EdListVerify(list, false) == 0) continue;
        findings += std::string("verifying ") + list->m_description.table + " finds damage\n";
    }
    return findings;
}
