/*
 * Works out the stock of items by adding up transaction lines in SQL, and reports changes of it
 * before a commit. The readers wrap the text of ItemHistSelectLines in sums of their own, so they
 * share one rule for what a line counts. Changes are noted in the temporary table stock_changes,
 * with signs -1 and 1 for lines before and after, and 0 for a full recount. BeforeCommit turns
 * these rows into an ApproveDataStock, empties the table and asks the approvers. While
 * ItemHistDisable is in force the rows just gather, and the last ItemHistEnable sets this off.
 */
#include "platform/entrymill/item_history.h"

#include <algorithm>

#include "platform/basekit/bal_math.h"
#include "platform/entrymill/posting.h"
#include "platform/entrymill/statement.h"
#include "platform/filewarden/active_file.h"
#include "platform/queryforge/catalogue.h"
#include "platform/queryforge/columns.h"
#include "platform/toolbench/stored_values.h"

namespace {

// How the lines that the current database transaction has changed count in the stock: with -1 as
// they were, with 1 as they are, and with 0 for an item whose lines are all to be added up anew. It
// is rolled back with the rest.
const DBMgr::TableDefinition table(
    "CREATE TEMP TABLE IF NOT EXISTS stock_changes (sign INTEGER NOT NULL,"
    " item_id INTEGER NOT NULL, site_id INTEGER, bin_id INTEGER, line_id INTEGER,"
    " transaction_id INTEGER, view_type INTEGER, date TEXT, posts INTEGER, on_hand BIGINT,"
    " value BIGINT, on_purchase_order BIGINT, on_sales_order BIGINT, to_be_built BIGINT,"
    " required_by_builds BIGINT)");

// How many calls of ItemHistDisable are still open. Above 0, BeforeCommit leaves the rows in
// stock_changes, where they outlast the commit.
int timesDisabled = 0;

const std::string& Sql(int column) { return DQE::FindColumn(column)->sql; }

BalType Quantity(std::int64_t units) { return BalType::FromUnits(units, BalType::quantity); }

// The item is the first parameter and the day the second. COALESCE makes a line without a date
// count as earlier than any day; a comparison with NULL would drop it.
constexpr char ofItemUpToDay[] = " AND item_id = ? AND COALESCE(date, '') <= ?";

// ForEachSum reads these by position, as columns 3 to 8, so a change of order has to be made there
// too.
constexpr const char* figures[] = {"on_hand",        "value",       "on_purchase_order",
                                   "on_sales_order", "to_be_built", "required_by_builds"};

// Adds up lines that have the columns of ItemHistSelectLines.
std::string SumsByPlace(const std::string& lines) {
    // The two maxima are taken apart, so the latest day and the newest line may come from
    // different lines. ReadChanges relies on the order by item.
    std::string sql = "SELECT item_id, site_id, bin_id";
    for (const char* figure : figures) sql += std::string(", SUM(") + figure + ")";
    return sql +
           ", MAX(CASE WHEN posts > 0 THEN date END), MAX(CASE WHEN posts > 0 THEN line_id END)"
           " FROM (" +
           lines + ") lines GROUP BY item_id, site_id, bin_id ORDER BY item_id";
}

template <class Call>
Util::Status ForEachSum(DBMgr::Statement sums, Call call) {
    while (sums.Next()) {
        const auto number = [&](int column) { return static_cast<int>(sums.GetInt(column)); };
        call(number(0), StockPlace{number(1), number(2)},
             ItemHistEntryType{.onHand = Quantity(sums.GetInt(3)),
                               .value = BalType::FromUnits(sums.GetInt(4), 0),
                               .onPurchaseOrder = Quantity(sums.GetInt(5)),
                               .onSalesOrder = Quantity(sums.GetInt(6)),
                               .toBeBuilt = Quantity(sums.GetInt(7)),
                               .requiredByBuilds = Quantity(sums.GetInt(8)),
                               .latestDate = GetDate(sums, 9),
                               .latestLine = number(10)});
    }
    return sums.GetStatus();
}

// What each changed line comes to: one that is there as before adds nothing.
std::string SelectChanges() {
    // A line that goes from 5 pieces to 8 comes to -5 + 8 = 3 with lines = 0; a new one has lines
    // = 1 and a deleted one -1. As place and date are part of the group, a line that moves to
    // another bin or day leaves a group with lines = -1 behind, which makes ReadChanges recount
    // the item.
    std::string sql =
        "SELECT item_id, site_id, bin_id, line_id, date, SUM(sign) AS lines,"
        " SUM(sign * posts) AS posts, MIN(ABS(sign)) = 0 AS all_anew";
    for (const char* figure : figures)
        sql += std::string(", SUM(sign * ") + figure + ") AS " + figure;
    return sql + " FROM stock_changes GROUP BY item_id, site_id, bin_id, line_id, date";
}

Util::Status ReadChanges(std::vector<ApproveDataStock::Item>& items) {
    // Where a line is gone, only the others can tell what the latest one is by now.
    static const std::string wholes = "SELECT DISTINCT item_id FROM (" + SelectChanges() +
                                      ") changes WHERE lines < 0 OR posts < 0 OR all_anew";
    // The HAVING ends the inner grouping and keeps out the items that are recounted, so that no
    // item is reported both whole and as a difference. Here posts is a difference too: only lines
    // that have begun to post bring a latest date and line.
    static const std::string others =
        SumsByPlace(SelectChanges() + " HAVING item_id NOT IN (" + wholes + ")");
    DBMgr::Statement anew = PrepareWith(wholes, {});
    while (anew.Next()) items.push_back({static_cast<int>(anew.GetInt(0)), true, {}});
    Util::Status status = anew.GetStatus();
    // These are read from the lines as they stand within the open transaction, up to the end of
    // history, and not from the noted changes.
    for (ApproveDataStock::Item& item : items) {
        if (status.Failed()) return status;
        const ElementRef named(OvEnumerations::EL_ITEM, item.m_item);
        status = ItemHistRead(named, endOfHistory, item.m_places);
    }
    if (status.Failed()) return status;
    return ForEachSum(PrepareWith(others, {}),
                      [&](int item, const StockPlace& place, const ItemHistEntryType& added) {
                          // Comparing with the last item suffices: the rows come ordered by item,
                          // and the whole items put in before are not among them.
                          if (items.empty() || items.back().m_item != item)
                              items.push_back({item, false, {}});
                          items.back().m_places.emplace(place, added);
                      });
}

class BeforeCommit : Approve<DBMgr::ApproveDataCommit> {
    void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) override {
        // Nothing is lost by returning here while disabled, since the rows stay for a later
        // commit.
        if (timesDisabled > 0 || !IsActiveDatabase(commit->m_database)) return;
        if (!HasRows("stock_changes", status)) return;
        ApproveDataStock changed;
        status = ReadChanges(changed.m_items);
        // The table is emptied before the approvers run. Were it done afterwards, rows noted
        // during their work would be deleted without having been counted.
        if (status.Succeeded()) status = PrepareWith("DELETE FROM stock_changes", {}).Run();
        if (status.Succeeded()) status = Approve<ApproveDataStock>::ApproveAll(&changed);
    }
} beforeCommit;

}  // namespace

BalType ItemHistEntryType::GetAverageCost() const {
    // Zero on hand is caught first, as it can't be a divisor. The value is turned into a quantity
    // before the division so that the result has a quantity's decimals: 10 over 3 pieces gives
    // 3.33333, not 3.33.
    return onHand.IsZero() ? none : BalDivide(Bal2Qnty(value), onHand);
}

void ItemHistEntryType::Add(const ItemHistEntryType& other) {
    using Entry = ItemHistEntryType;
    // A figure added to the struct has to be added here as well, or totals over several places
    // leave it out.
    for (const auto sum : {&Entry::onHand, &Entry::value, &Entry::onPurchaseOrder,
                           &Entry::onSalesOrder, &Entry::toBeBuilt, &Entry::requiredByBuilds}) {
        BalAddPtr(&(this->*sum), other.*sum);
    }
    // A maximum can rise but never fall, so adding a difference can't take back a latest line that
    // is gone. That is why ReadChanges recounts such items.
    latestDate = std::max(latestDate, other.latestDate);
    latestLine = std::max(latestLine, other.latestLine);
}

const std::string& ItemHistSelectLines() {
    using namespace QueryColumn;
    static const std::string sql = [] {
        const auto figure = [](const std::string& sum, const char* name) {
            return ", " + sum + " AS " + name;
        };
        // NULLIF turns a missing account of 0 into NULL. Comparisons with NULL don't hold, so such
        // an item gets a value of 0, while its bill lines keep their quantity on hand.
        const std::string account =
            "(SELECT NULLIF(inventory_account_id, 0) FROM items WHERE recnum = item_id)";
        const std::string onlyBilled =
            "view_type = " + std::to_string(TVIEW_BILL) + " AND account_id <> " + account;
        // CountStockOfLines inserts these columns by position behind the sign, so their order must
        // be that of the stock_changes table. The text ends within its WHERE clause, which lets
        // callers append conditions.
        return "SELECT item_id, site_id, bin_id, transaction_lines.id AS line_id, transaction_id,"
               " view_type, date" +
               figure("CASE WHEN " + IsPosting() + " THEN 1 ELSE 0 END", "posts") +
               figure(
                   "CASE WHEN " + onlyBilled + " THEN 0 ELSE " + Sql(lineQuantityOnHand) + " END",
                   "on_hand") +
               figure("CASE WHEN " + IsPosting() + " AND account_id = " + account +
                          " THEN COALESCE(amount, 0) ELSE 0 END",
                      "value") +
               figure(Sql(lineQuantityOnOrder), "on_purchase_order") +
               figure(Sql(lineQuantityOnSalesOrder), "on_sales_order") +
               figure(Sql(lineQuantityToBuild), "to_be_built") +
               figure("-" + Sql(lineQuantityForBuilds), "required_by_builds") + " FROM " +
               transactionsWithLines + " WHERE memorized = 0 AND item_id IS NOT NULL";
    }();
    return sql;
}

Util::Status ItemHistRead(const ElementRef& item, DateType32 date, StockByPlace& places) {
    places.clear();
    static const std::string sql = SumsByPlace(ItemHistSelectLines() + ofItemUpToDay);
    DBMgr::Statement sums = PrepareWith(sql, {item.GetRecNum()});
    BindDate(sums, 2, date);
    const Util::Status status = ForEachSum(
        std::move(sums), [&](int, const StockPlace& place, const ItemHistEntryType& there) {
            places.emplace(place, there);
        });
    // What was read before the failure would look like a complete but smaller stock.
    if (status.Failed()) places.clear();
    return status;
}

Util::Status ItemHistRead(const ElementRef& item, DateType32 date, ItemHistEntryType& total) {
    StockByPlace places;
    const Util::Status status = ItemHistRead(item, date, places);
    total = {};
    // After a failure there are no places, and the total keeps its defaults.
    for (const auto& [place, there] : places) total.Add(there);
    return status;
}

Util::Status ItemHistForEachPlace(int item, DateType32 date,
                                  const std::function<void(const PlacedQuantities&)>& call) {
    const bool ofEveryItem = item == everyItem;
    DBMgr::Statement sums = DBMgr::Prepare(
        "SELECT item_id, site_id, bin_id, SUM(on_hand), SUM(on_purchase_order),"
        " SUM(on_sales_order), SUM(required_by_builds), SUM(to_be_built) FROM (" +
        ItemHistSelectLines() + (ofEveryItem ? " AND COALESCE(date, '') <= ?" : ofItemUpToDay) +
        ") lines GROUP BY item_id, site_id, bin_id ORDER BY item_id, site_id, bin_id");
    // Without the item condition the day is the first parameter, otherwise the second.
    int parameter = 0;
    if (!ofEveryItem) sums.Bind(++parameter, std::int64_t{item});
    BindDate(sums, ++parameter, date);
    while (sums.Next()) {
        const auto number = [&](int column) { return static_cast<int>(sums.GetInt(column)); };
        // The last two figures come in the opposite order to that of SumsByPlace. Places may
        // already have been passed on when a failure ends the loop, so the caller has to look at
        // the status before relying on them.
        call({.item = number(0),
              .place = {number(1), number(2)},
              .onHand = sums.GetInt(3),
              .onPurchaseOrder = sums.GetInt(4),
              .onSalesOrder = sums.GetInt(5),
              .requiredByBuilds = sums.GetInt(6),
              .toBeBuilt = sums.GetInt(7)});
    }
    return sums.GetStatus();
}

Util::Status ItemHistInvDataOn(const ElementRef& item, DateType32 date,
                               const ItemHistOutputs& outputs) {
    ItemHistEntryType total;
    const Util::Status status = ItemHistRead(item, date, total);
    const std::pair<BalType*, BalType> answers[] = {
        {outputs.onPurchaseOrder, total.onPurchaseOrder},
        {outputs.onSalesOrder, total.onSalesOrder},
        {outputs.onHand, total.onHand},
        {outputs.value, total.value},
        {outputs.averageCost, total.GetAverageCost()},
        {outputs.toBeBuilt, total.toBeBuilt},
        {outputs.requiredByBuilds, total.requiredByBuilds}};
    for (const auto& [output, figure] : answers) {
        if (output) *output = figure;
    }
    return status;
}

Util::Status ItemHistForEachQuantity(const ElementRef& item, DateType32 date,
                                     const std::function<void(const BalType&)>& call) {
    // There is one call for each line, zero quantities included. The query sets no order, so
    // callers can't count on one.
    DBMgr::Statement lines =
        PrepareWith("SELECT on_hand FROM (" + ItemHistSelectLines() + ofItemUpToDay + ") lines",
                    {item.GetRecNum()});
    BindDate(lines, 2, date);
    while (lines.Next()) call(Quantity(lines.GetInt(0)));
    return lines.GetStatus();
}

Util::Status ItemHistReadSoldWithoutCost(const ElementRef& item, DateType32 after, DateType32 upTo,
                                         BalType& quantity) {
    // The lines are first summed by transaction, and only those whose values come to 0 are kept.
    // Sales take goods with a negative quantity, so -2 and -3 give 5. The shift tests the bit of
    // the line's view: for view 3 it is the bit worth 8. Lines without a date drop out, as NULL is
    // not greater than anything.
    DBMgr::Statement sum =
        PrepareWith("SELECT -SUM(on_hand) FROM (SELECT SUM(on_hand) AS on_hand FROM (" +
                        ItemHistSelectLines() + ofItemUpToDay +
                        " AND date > COALESCE(?, '') AND (" + std::to_string(salesViews.GetBits()) +
                        " >> view_type) & 1) lines GROUP BY transaction_id HAVING SUM(value) = 0)",
                    {item.GetRecNum()});
    // The parameters follow their places in the text, so the later day comes before the earlier
    // one.
    BindDate(sum, 2, upTo);
    BindDate(sum, 3, after);
    quantity = Quantity(sum.Next() ? sum.GetInt(0) : 0);
    return sum.GetStatus();
}

Util::Status ItemHistIsOnBuild(const ElementRef& item, bool& isOnBuild) {
    DBMgr::Statement line =
        PrepareWith(std::string("SELECT 1 FROM ") + transactionsWithLines +
                        " WHERE item_id = ? AND memorized = 0 AND view_type = ? LIMIT 1",
                    {item.GetRecNum(), TVIEW_BUILDASSEMBLY});
    // A failure also leaves this false; only the status tells the two apart.
    isOnBuild = line.Next();
    return line.GetStatus();
}

void ItemHistRegen(const ElementRef& item) {
    DBMgr::DMTransactionHelper transaction;
    // The other columns stay NULL, so this row forms a group of its own in SelectChanges, where
    // the sign of 0 sets all_anew. If no transaction was open, the commit below leads straight to
    // the recount.
    PrepareWith("INSERT INTO stock_changes (sign, item_id) VALUES (0, ?)", {item.GetRecNum()})
        .RunInTransaction();
    // Within another transaction a failure is that one's too.
    if (const Util::Status status = transaction.Commit(); status.Failed()) {
        status.LogFailure();
        if (IDBManager* file = DBMgr::DBManager::GetActiveFileMgr()) {
            file->GetDatabase().Doom(status);
        }
    }
}

void ItemHistDisable() { ++timesDisabled; }

void ItemHistEnable() {
    // After two calls of ItemHistDisable, only the second ItemHistEnable gets past this.
    if (--timesDisabled > 0) return;
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    // An open transaction sees to it at its end, and after a failure the next one does.
    if (file && !file->GetDatabase().InTransaction()) {
        // The transaction writes nothing itself; its commit makes BeforeCommit take up the rows
        // that have gathered.
        DBMgr::DMTransactionHelper().Commit().LogFailure();
    }
}

void RecountStockIn(const ElementRef& account, const ElementRef& other, const char* condition,
                    int recNum) {
    // These rows ask for a recount just as those of ItemHistRegen do, one for each item. The
    // condition comes last and has to hold exactly one parameter, which gets recNum as the third
    // value.
    PrepareWith(std::string("INSERT INTO stock_changes (sign, item_id) SELECT DISTINCT 0, item_id"
                            " FROM transaction_lines JOIN items ON items.recnum = item_id"
                            " WHERE inventory_account_id IN (?, ?) AND ") +
                    condition,
                {account.GetRecNum(), other.GetRecNum(), recNum})
        .RunInTransaction();
}

// To be called with -1 while the lines still are as they were, and with 1 once they are written.
// With one call left out, the lines would count as new or as deleted.
void CountStockOfLines(int sign, const char* condition, int recNum) {
    // Most lines name no item, and asking this costs far less.
    DBMgr::Statement any =
        PrepareWith(std::string("SELECT 1 FROM transaction_lines WHERE item_id IS NOT NULL AND ") +
                        condition + " LIMIT 1",
                    {recNum});
    // If the question itself fails, the insert is still tried, so that a change isn't passed over
    // as if no line named an item.
    if (!any.Next() && any.GetStatus().Succeeded()) return;
    PrepareWith("INSERT INTO stock_changes SELECT CAST(? AS INTEGER), lines.* FROM (" +
                    ItemHistSelectLines() + " AND " + condition + ") lines",
                {sign, recNum})
        .RunInTransaction();
}
