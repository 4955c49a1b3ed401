/*
 * Keeps prices by item and level in two tables of the same shape, and answers three canned queries
 * from the price level one. The constructor picks the table, and every statement of the object is
 * built around its name. Both ways of reading share one select, while each write is a single
 * statement whose status goes back to the caller. The canned queries read through the same class
 * and turn its rows into texts.
 */
#include "platform/rowcellar/item_price_rows.h"

#include "platform/filewarden/company_file.h"
#include "platform/queryforge/canned_query.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/stored_values.h"

namespace {

constexpr char pricesTable[] = "price_level_items";
constexpr char ratesTable[] = "billing_rate_items";

// `place` counts the rows of one item.
std::string DefinitionOf(const std::string& table) {
    // The primary key allows one row for an item and a level, and the upsert in Put depends on it.
    // It begins with the item, so finding rows by level needs the index. The closing semicolon
    // lets two definitions be joined into one script.
    return "CREATE TABLE IF NOT EXISTS " + table +
           " (item_id INTEGER NOT NULL, level_id INTEGER NOT NULL, place INTEGER NOT NULL, price " +
           amountSqlType + ", price_form " + amountFormSqlType +
           ", PRIMARY KEY (item_id, level_id)); CREATE INDEX IF NOT EXISTS " + table +
           "_by_level ON " + table + " (level_id);";
}

const DBMgr::TableDefinition tables([](DBMgr::Database& database) {
    return database.Execute(DefinitionOf(pricesTable) + DefinitionOf(ratesTable));
});

using Query = DQE::CannedQuery;
using Rows = std::vector<ItemPriceRows::Row>;

// The record number, and the price as an amount or as a percentage; the other text is empty.
Query::Row AsTexts(int recNum, BalType price) {
    // Read before the flag is cleared, because it still decides which of the two texts is filled.
    // The price came by value, so the caller's row keeps its flag. For record 7, an amount gives
    // {"7", text, ""} and a percentage {"7", "", text}.
    const bool isPercentage = price.IsPercentage();
    if (isPercentage) price.flags = (price.flags & ~BalType::percentage) | BalType::quantity;
    const std::string text = Money2Str(price, moneyForFiles);
    return {std::to_string(recNum), isPercentage ? "" : text, isPercentage ? text : ""};
}

Util::Status SelectOfItem(const Query& asked, Rows& prices) {
    return ItemPriceRows(OvEnumerations::EL_PRICE_LEVEL)
        .SelectByItem(asked.GetNumber("paramItemId"), prices);
}

const DQE::CannedDefinition byItem("GetPriceLevelItemByItem",
                                   [](const Query& asked, Query::Rows& rows) {
                                       Rows prices;
                                       const Util::Status status = SelectOfItem(asked, prices);
                                       // Rows read before a failure are handed over too, so the
                                       // status has to be checked before they are used.
                                       for (const auto& each : prices)
                                           rows.push_back(AsTexts(each.level, each.price));
                                       return status;
                                   });

const DQE::CannedDefinition byLevel("GetPriceLevelItemByLevel", [](const Query& asked,
                                                                   Query::Rows& rows) {
    Rows prices;
    const Util::Status status = ItemPriceRows(OvEnumerations::EL_PRICE_LEVEL)
                                    .SelectByLevel(asked.GetNumber("paramLevelId"), prices);
    // The level is known here, so the record number in the answer is the item's.
    for (const auto& each : prices) rows.push_back(AsTexts(each.item, each.price));
    return status;
});

const DQE::CannedDefinition countByItem("GetPriceLevelItemCountByItem",
                                        [](const Query& asked, Query::Rows& rows) {
                                            Rows prices;
                                            const Util::Status status = SelectOfItem(asked, prices);
                                            // The answer is a single row even for an item without
                                            // prices, which gives "0".
                                            rows.push_back({std::to_string(prices.size())});
                                            return status;
                                        });

}  // namespace

ItemPriceRows::ItemPriceRows(OvEnumerations::EdListTypeType levels)
    : m_table(levels == OvEnumerations::EL_PRICE_LEVEL ? pricesTable : ratesTable) {}

// The column becomes part of the SQL text and must be one of the table's own names; only the
// record number is bound. Rows are added behind those that the caller's vector already holds.
// Since places count within an item, the rows of a level come by item number.
Util::Status ItemPriceRows::Select(const char* column, int recNum, std::vector<Row>& rows) const {
    DBMgr::Statement selected =
        DBMgr::Prepare("SELECT item_id, level_id, price, price_form FROM " + m_table + " WHERE " +
                           column + " = ? ORDER BY item_id, place",
                       {recNum});
    while (selected.Next()) {
        rows.push_back({static_cast<int>(selected.GetInt(0)), static_cast<int>(selected.GetInt(1)),
                        GetAmount(selected, 2, 3)});
    }
    // Next also ends the loop when reading fails, and only the status tells that from the last
    // row.
    return selected.GetStatus();
}

Util::Status ItemPriceRows::SelectByItem(int item, std::vector<Row>& rows) const {
    return Select("item_id", item, rows);
}

Util::Status ItemPriceRows::SelectByLevel(int level, std::vector<Row>& rows) const {
    return Select("level_id", level, rows);
}

Util::Status ItemPriceRows::Put(const Row& row) const {
    // A new row goes behind the item's others: the first gets place 0, and after places 0 and 2
    // comes 3. On a conflict only the price and its form change, so a row with a new price keeps
    // its place. The item is bound twice, the second time for the inner select.
    DBMgr::Statement insert = DBMgr::Prepare(
        "INSERT INTO " + m_table + " (item_id, level_id, place, price, price_form) VALUES (?, ?, " +
            "(SELECT COALESCE(MAX(place) + 1, 0) FROM " + m_table + " WHERE item_id = ?), ?, ?)" +
            " ON CONFLICT (item_id, level_id) DO UPDATE SET price = excluded.price,"
            " price_form = excluded.price_form",
        {row.item, row.level, row.item});
    // The list above fills parameters 1 to 3, so the price and its form follow as 4 and 5.
    BindAmount(insert, 4, 5, row.price);
    return insert.Run();
}

Util::Status ItemPriceRows::Delete(int item, int level) const {
    return DBMgr::Prepare("DELETE FROM " + m_table + " WHERE item_id = ? AND level_id = ?",
                          {item, level})
        .Run();
}

Util::Status ItemPriceRows::DeleteByItem(int item) const {
    return DBMgr::Prepare("DELETE FROM " + m_table + " WHERE item_id = ?", {item}).Run();
}

Util::Status ItemPriceRows::DeleteByLevel(int level) const {
    return DBMgr::Prepare("DELETE FROM " + m_table + " WHERE level_id = ?", {level}).Run();
}
