// Which price rules match a sale. A rule matches on its days, for its quantities and in its
// currency, when each of its conditions has a value that fits. A query that knows only the item, or
// only the customer, passes over the conditions about everything else. A condition that names a
// customer, a type or a class also means what lies below it; one on items says whether it does.
//
// Amounts are answered in hundred-thousandths, and as an empty text where there is none. Dates come
// and go as DateToKeptText writes them.
#include <charconv>
#include <cmath>
#include <cstdlib>

#include "platform/filewarden/company_file.h"
#include "platform/queryforge/canned_query.h"
#include "platform/rowcellar/price_rule_rows.h"
#include "platform/toolbench/date_texts.h"
#include "platform/toolbench/stored_values.h"

namespace {

using DQE::CannedDefinition;
using DQE::CannedQuery;

// What a query knows of the sale, and which rules it wants.
enum Scope : unsigned {
    item = 1,
    customer = 2,
    line = 4,  // site, sales rep, class, and the staged custom fields
    date = 8,
    quantity = 16,
    everything = item | customer | line | date | quantity,
    onlyDiscounts = 32,
};

// The statement's first parameters; date and quantity follow them and the item.
constexpr const char* numbers[] = {"customerId",   "classId",    "siteId",
                                   "salesRepId",   "jobTypeId",  "customercurrency",
                                   "homecurrency", "categoryId", "categoryEnabled"};
constexpr int itemParameter = 10, dateParameter = 11, quantityParameter = 12;
constexpr int columnCount = 28, fromColumn = 8, toColumn = 9;
constexpr int itemCustomFields = 15, nameCustomFields = 30;

// What a sale names in lists with levels, and the column in which conditions name the same.
const struct {
    std::string subject, table, condition;
} withLevels[] = {{"item", "items", "item_id"},
                  {"customer", "names", "name_id"},
                  {"customer_type", "customer_types", "customer_type_id"},
                  {"class", "classes", "class_id"},
                  {"site", "sites", "site_id"},
                  {"category", "item_categories", "category_id"}};

// One row.
constexpr char saleSql[] = R"(
WITH RECURSIVE sale AS MATERIALIZED (
    SELECT ?10 AS item, ?1 AS customer, ?2 AS class, ?3 AS site, ?4 AS rep,
        COALESCE(NULLIF(MAX(?5, 0), 0), n.job_type_id) AS job_type, n.customer_type_id AS customer_type,
        ?6 AS currency, ?7 AS home,
        CASE WHEN ?9 = 1 THEN COALESCE(NULLIF(?8, -1), i.category_id) END AS category,
        i.type AS item_type, i.preferred_vendor_id AS vendor, i.inactive AS is_inactive,
        ?11 AS day, ?12 AS quantity
    FROM (SELECT 1) AS one
    LEFT JOIN items i ON i.recnum = ?10 LEFT JOIN names n ON n.recnum = ?1))";

constexpr char rulesSql[] = R"(
SELECT r.recnum, r.name, r.type, r.rounding_offset, r.round_to, r.rounding_method, r.currency_id,
    r.description, r.from_date, r.to_date, r.quantity_low, r.quantity_high, r.price_low,
    r.price_high, CASE WHEN p.price IS NULL THEN r.calc_method ELSE 3 END,
    CASE WHEN p.price IS NULL AND r.adjustment_form & 8 <> 0 THEN r.adjustment END,
    COALESCE(p.price, CASE WHEN r.adjustment_form & 8 = 0 THEN r.adjustment END),
    r.unit_id, r.is_less_cost, r.is_exclusive, r.inactive, r.deleted, r.to_be_deleted, r.created,
    r.modified, 0, 0, s.item
FROM sale s CROSS JOIN price_rules r
LEFT JOIN price_rule_items p ON p.rule_id = r.recnum AND p.item_id = s.item AND p.item_id <> 0
WHERE r.deleted = 0 AND r.inactive = 0 AND r.to_be_deleted = 0)";

// A range of quantity discounts ends before the quantity at which the next one begins.
constexpr char quantitySql[] = R"(
AND COALESCE(s.quantity >= r.quantity_low, TRUE) AND COALESCE(s.quantity <= r.quantity_high, TRUE)
AND NOT (r.type = 4 AND EXISTS (
    SELECT 1 FROM price_rules next
    WHERE next.item_id = r.item_id AND next.item_id <> 0 AND next.type = 4 AND next.deleted = 0
        AND next.recnum <> r.recnum AND next.quantity_low = r.quantity_high
        AND next.quantity_low = s.quantity)))";

// For each subject, what the sale names and all that this lies below: `above_customer` and so on.
std::string LevelsAbove() {
    std::string sql;
    for (const auto& [subject, table, condition] : withLevels) {
        const std::string above = "above_" + subject;
        sql += ", " + above + " (recnum) AS (SELECT " + subject + " FROM sale WHERE " + subject +
               " > 0 UNION SELECT parent FROM " + table + " JOIN " + above +
               " USING (recnum) WHERE parent > 0)";
    }
    return sql;
}

// The rules that can match at all, from the indexes: so a query doesn't grow with the list.
std::string Candidates() {
    std::string sql =
        " AND r.recnum IN (SELECT recnum FROM price_rules WHERE names_nothing = 1"
        " UNION ALL SELECT recnum FROM price_rules WHERE item_id = ?10 AND item_id <> 0";
    const auto add = [&](const std::string& column, const std::string& values) {
        sql += " UNION ALL SELECT rule_id FROM price_rule_values WHERE " + column + " <> 0 AND " +
               column + " IN (" + values + ")";
    };
    for (const auto& [subject, table, condition] : withLevels) {
        add(condition, "SELECT recnum FROM above_" + subject);
    }
    add("name_id", "SELECT vendor FROM sale");
    add("job_type_id", "SELECT job_type FROM sale");
    add("sales_rep_id", "SELECT rep FROM sale");
    return sql + ")";
}

// Whether the value is what the condition's custom field holds in that record.
std::string FitsCustomField(const char* table, const char* column, int count, const char* recNum) {
    std::string sql = "lower(v.entity_value) = (SELECT lower(CASE c.entity_column";
    for (int field = 0; field < count; ++field) {
        sql += " WHEN " + std::to_string(field) + " THEN " + column + std::to_string(field + 1);
    }
    return sql + " END) FROM " + table + " WHERE recnum = " + recNum + ")";
}

std::string Conditions(unsigned scope) {
    const std::string staged = std::string("lower(v.entity_value) IN (SELECT lower(entry) FROM ") +
                               DBPriceRuleCustomField::table + " WHERE field = c.entity_column)";
    const struct {
        Scope about;
        const char* type;
        std::string fits;
    } kinds[] = {
        {item, "1",
         "CASE c.entity_column WHEN 1 THEN v.item_id = s.item OR (c.has_sub_items <> 0"
         " AND (s.is_inactive = 0 OR c.include_inactive <> 0)"
         " AND v.item_id IN above_item)"
         " WHEN 2 THEN v.entity_id = s.item_type WHEN 5 THEN NULLIF(v.name_id, 0) = s.vendor"
         " WHEN 6 THEN v.category_id IN above_category END"},
        {item, "99", FitsCustomField("items", "custom_field_", itemCustomFields, "s.item")},
        {customer, "2",
         "CASE c.entity_column WHEN 1 THEN v.name_id IN above_customer"
         " WHEN 2 THEN v.customer_type_id IN above_customer_type END"},
        {customer, "5", "NULLIF(v.job_type_id, 0) = s.job_type"},
        {customer, "98",
         scope & line ? staged
                      : FitsCustomField("names", "custom_", nameCustomFields, "s.customer")},
        {line, "3", "v.site_id IN above_site"},
        {line, "4", "NULLIF(v.sales_rep_id, 0) = s.rep"},
        {line, "7", "v.class_id IN above_class"},
    };
    std::string cases;
    for (const auto& kind : kinds) {
        cases += std::string(" WHEN ") + kind.type + " THEN " +
                 (scope & kind.about ? kind.fits : "TRUE");
    }
    return " AND NOT EXISTS (SELECT 1 FROM price_rule_conditions c WHERE c.rule_id = r.recnum"
           " AND NOT EXISTS (SELECT 1 FROM price_rule_values v WHERE v.rule_id = c.rule_id"
           " AND v.condition_place = c.place AND CASE c.entity_type" +
           cases + " END))";
}

std::string RulesSql(unsigned scope) {
    std::string sql = saleSql + LevelsAbove() + rulesSql + Conditions(scope);
    if (scope & onlyDiscounts) sql += " AND r.type = 4 AND r.item_id = ?10 AND r.item_id <> 0";
    sql += scope & item ? " AND r.item_id IN (0, s.item)"
                          " AND COALESCE(p.price, r.adjustment) IS NOT NULL"
                        : " AND r.item_id = 0";
    if (scope & date) sql += " AND s.day BETWEEN r.from_date AND r.to_date";
    if (scope & quantity) sql += quantitySql;
    if (scope & line) sql += Candidates();
    // A quantity discount is a percentage, and so holds in every currency.
    if (scope & customer) {
        sql +=
            " AND (s.currency < 0 OR r.type = 4"
            " OR COALESCE(NULLIF(r.currency_id, 0), s.home) = s.currency)";
    }
    // An exclusive rule acts alone over those that follow it.
    return sql + " ORDER BY r.is_exclusive DESC, r.type, r.quantity_low, r.recnum";
}

// The numbers in a text such as "3,17,4"; false when it holds anything else.
bool ReadItems(const std::string& text, std::vector<int>& items) {
    const char* const end = text.data() + text.size();
    for (const char* at = text.data(); at != end;) {
        if (*at == ',' || *at == ' ') {
            ++at;
            continue;
        }
        const auto read = std::from_chars(at, end, items.emplace_back());
        if (read.ec != std::errc()) return false;
        at = read.ptr;
    }
    return true;
}

// The rules of each item that the parameter `itemsIn` names, one item after the other.
CannedQuery::Body Rules(unsigned scope, const char* itemsIn = "itemId") {
    return [=, sql = RulesSql(scope)](const CannedQuery& asked,
                                      CannedQuery::Rows& rows) -> Util::Status {
        std::vector<int> items;
        DateType32 day;
        if (!ReadItems(asked.GetParameter(itemsIn), items) ||
            !KeptTextToDate(asked.GetParameter("transDate").c_str(), day)) {
            return {Result::fail, "The price rules were asked for with faulty parameters."};
        }
        DBMgr::Statement rules = DBMgr::Prepare(sql);
        int parameter = 0;
        for (const char* name : numbers) {
            rules.Bind(++parameter, std::int64_t{asked.GetNumber(name)});
        }
        BindDate(rules, dateParameter, day);
        const double sold = std::atof(asked.GetParameter("quantity").c_str());
        rules.Bind(quantityParameter, std::round(sold * BalType::unitsPerWhole));
        for (const int recNum : items) {
            rules.Bind(itemParameter, std::int64_t{recNum});
            while (rules.Next()) {
                CannedQuery::Row& row = rows.emplace_back();
                for (int column = 0; column < columnCount; ++column) {
                    const bool isDate = column == fromColumn || column == toColumn;
                    row.push_back(isDate ? DateToKeptText(GetDate(rules, column))
                                         : rules.GetText(column));
                }
            }
            rules.Reset();
        }
        return rules.GetStatus();
    };
}

// A statement of `columns` columns with one number as its parameter.
CannedQuery::Body ByNumber(const char* sql, const char* parameter, int columns) {
    return [=](const CannedQuery& asked, CannedQuery::Rows& rows) {
        DBMgr::Statement found = DBMgr::Prepare(sql, {asked.GetNumber(parameter)});
        while (found.Next()) {
            CannedQuery::Row& row = rows.emplace_back();
            for (int column = 0; column < columns; ++column) row.push_back(found.GetText(column));
        }
        return found.GetStatus();
    };
}

const CannedDefinition queries[] = {
    {"GetPriceRulesExProc", Rules(everything)},
    {"GetPriceRulesForCustomer", Rules(customer)},
    {"GetPriceRulesForItem", Rules(item)},
    {"GetPriceRulesForCustomerByItems", Rules(everything, "multipleItemList")},
    {"GetPriceRulesQuantityDiscountWithQuantityExProc",
     Rules(item | onlyDiscounts | date | quantity)},
    {"GetPriceRulesQuantityDiscountAllExProc", Rules(item | onlyDiscounts)},
    {"GetItemByPriceRulesPairs", Rules(item | date, "itemIdList")},
    {"GetPriceRulesQuantityDiscountRecordId",
     ByNumber("SELECT recnum FROM price_rules WHERE item_id = ? AND item_id <> 0 AND type = 4"
              " AND deleted = 0 ORDER BY recnum",
              "itemId", 1)},
    {"GetPriceRulesNoteFromNoteIdExProc",
     ByNumber("SELECT note_id, note FROM price_rule_notes WHERE note_id = ?", "noteId", 2)},
};

}  // namespace
