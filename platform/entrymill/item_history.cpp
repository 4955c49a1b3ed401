#include "platform/entrymill/item_history.h"

#include <algorithm>

#include "platform/basekit/bal_math.h"
#include "platform/choicebook/approval.h"
#include "platform/entrymill/posting.h"
#include "platform/entrymill/statement.h"
#include "platform/filewarden/active_file.h"
#include "platform/queryforge/catalogue.h"
#include "platform/queryforge/columns.h"
#include "platform/toolbench/stored_values.h"

namespace {

// What the current database transaction has touched so far; it is rolled back with the rest.
const DBMgr::TableDefinition table(
    "CREATE TEMP TABLE IF NOT EXISTS stock_changes (item_id INTEGER NOT NULL)");

int timesDisabled = 0;

class BeforeCommit : Approve<DBMgr::ApproveDataCommit> {
    void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) override {
        if (timesDisabled > 0 || !IsActiveDatabase(commit->m_database)) return;
        if (!HasRows("stock_changes", status)) return;
        ApproveDataStock touched;
        DBMgr::Statement items = PrepareWith("SELECT DISTINCT item_id FROM stock_changes", {});
        while (items.Next()) touched.m_items.push_back(static_cast<int>(items.GetInt(0)));
        status = items.GetStatus();
        if (status.Failed()) return;
        status = PrepareWith("DELETE FROM stock_changes", {}).Run();
        // Another user may have changed which lines count.
        if (status.Succeeded() && PrefGetPrefHandleRef()) status = PrefsReadAll();
        if (status.Succeeded()) status = Approve<ApproveDataStock>::ApproveAll(&touched);
    }
} beforeCommit;

// Whether bills bring goods in is a preference. The items on them get their new sums in the
// transaction that writes it.
class ReceivingSwitch : Approve<ApprovePrefsChange> {
    void OnApprove(Util::Status& status, const ApprovePrefsChange* change) override {
        const auto& [before, after] = *change;
        if (before.GetEnhancedInventoryReceiving() == after.GetEnhancedInventoryReceiving()) return;
        status =
            PrepareWith(std::string("INSERT INTO stock_changes SELECT DISTINCT item_id FROM ") +
                            transactionsWithLines +
                            " WHERE item_id IS NOT NULL AND memorized = 0 AND view_type = ?",
                        {TVIEW_BILL})
                .Run();
    }
} receivingSwitch;

BalType Quantity(std::int64_t units) { return BalType::FromUnits(units, BalType::quantity); }

const std::string& Sql(int column) { return DQE::FindColumn(column)->sql; }

// The parameters are the item, unless all are wanted, and the day.
std::string OfItemUpToDay(bool ofEveryItem = false) {
    return std::string(" FROM ") + transactionsWithLines + " WHERE item_id " +
           (ofEveryItem ? "IS NOT NULL" : "= ?") + " AND memorized = 0 AND COALESCE(date, '') <= ?";
}

// With enhanced receiving it is the item receipt that brings the goods in, and not their bill too.
std::string OnHand() {
    const std::string& quantity = Sql(QueryColumn::lineQuantityOnHand);
    if (!PrefGetPrefHandleRef()->GetEnhancedInventoryReceiving()) return quantity;
    return "CASE WHEN view_type = " + std::to_string(TVIEW_BILL) + " THEN 0 ELSE " + quantity +
           " END";
}

// Five more columns of a query.
std::string SumsOfQuantities() {
    using namespace QueryColumn;
    std::string sql = ", SUM(" + OnHand() + ")";
    for (const int column : {lineQuantityOnOrder, lineQuantityOnSalesOrder, lineQuantityToBuild,
                             lineQuantityForBuilds}) {
        sql += ", SUM(" + Sql(column) + ")";
    }
    return sql;
}

std::string SumsByPlace() {
    const auto ofPosting = [](const char* what, const char* also = "") {
        return "(CASE WHEN " + IsPosting() + also + " THEN " + what + " END)";
    };
    static const std::string ofValues =
        "SELECT site_id, bin_id, SUM" + ofPosting("amount", " AND account_id = ?") + ", MAX" +
        ofPosting("date") + ", MAX" + ofPosting("transaction_lines.id");
    return ofValues + SumsOfQuantities() + OfItemUpToDay() + " GROUP BY site_id, bin_id";
}

}  // namespace

BalType ItemHistEntryType::GetAverageCost() const {
    return onHand.IsZero() ? none : BalDivide(Bal2Qnty(value), onHand);
}

void ItemHistEntryType::Add(const ItemHistEntryType& other) {
    using Entry = ItemHistEntryType;
    for (const auto sum : {&Entry::onHand, &Entry::value, &Entry::onPurchaseOrder,
                           &Entry::onSalesOrder, &Entry::toBeBuilt, &Entry::requiredByBuilds}) {
        BalAddPtr(&(this->*sum), other.*sum);
    }
    latestDate = std::max(latestDate, other.latestDate);
    latestLine = std::max(latestLine, other.latestLine);
}

Util::Status ItemHistRead(const ElementRef& item, const ElementRef& account, DateType32 date,
                          StockByPlace& places) {
    places.clear();
    DBMgr::Statement sums = PrepareWith(SumsByPlace(), {account.GetRecNum(), item.GetRecNum()});
    BindDate(sums, 3, date);
    while (sums.Next()) {
        const auto number = [&](int column) { return static_cast<int>(sums.GetInt(column)); };
        places[{number(0), number(1)}] = {.onHand = Quantity(sums.GetInt(5)),
                                          .value = BalType::FromUnits(sums.GetInt(2), 0),
                                          .onPurchaseOrder = Quantity(sums.GetInt(6)),
                                          .onSalesOrder = Quantity(sums.GetInt(7)),
                                          .toBeBuilt = Quantity(sums.GetInt(8)),
                                          .requiredByBuilds = BalNegate(Quantity(sums.GetInt(9))),
                                          .latestDate = GetDate(sums, 3),
                                          .latestLine = number(4)};
    }
    if (sums.GetStatus().Failed()) places.clear();
    return sums.GetStatus();
}

Util::Status ItemHistRead(const ElementRef& item, const ElementRef& account, DateType32 date,
                          ItemHistEntryType& total) {
    StockByPlace places;
    const Util::Status status = ItemHistRead(item, account, date, places);
    total = {};
    for (const auto& [place, there] : places) total.Add(there);
    return status;
}

Util::Status ItemHistForEachPlace(int item, DateType32 date,
                                  const std::function<void(const PlacedQuantities&)>& call) {
    DBMgr::Statement sums = DBMgr::Prepare(
        "SELECT item_id, site_id, bin_id" + SumsOfQuantities() + OfItemUpToDay(item == everyItem) +
        " GROUP BY item_id, site_id, bin_id ORDER BY item_id, site_id, bin_id");
    int parameter = 0;
    if (item != everyItem) sums.Bind(++parameter, std::int64_t{item});
    BindDate(sums, ++parameter, date);
    while (sums.Next()) {
        const auto number = [&](int column) { return static_cast<int>(sums.GetInt(column)); };
        call({.item = number(0),
              .place = {number(1), number(2)},
              .onHand = sums.GetInt(3),
              .onPurchaseOrder = sums.GetInt(4),
              .onSalesOrder = sums.GetInt(5),
              .requiredByBuilds = -sums.GetInt(7),
              .toBeBuilt = sums.GetInt(6)});
    }
    return sums.GetStatus();
}

Util::Status ItemHistInvDataOn(const ElementRef& item, const ElementRef& account, DateType32 date,
                               const ItemHistOutputs& outputs) {
    ItemHistEntryType total;
    const Util::Status status = ItemHistRead(item, account, date, total);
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
    DBMgr::Statement lines =
        PrepareWith("SELECT " + OnHand() + OfItemUpToDay(), {item.GetRecNum()});
    BindDate(lines, 2, date);
    while (lines.Next()) call(Quantity(lines.GetInt(0)));
    return lines.GetStatus();
}

Util::Status ItemHistIsOnBuild(const ElementRef& item, bool& isOnBuild) {
    DBMgr::Statement line =
        PrepareWith(std::string("SELECT 1 FROM ") + transactionsWithLines +
                        " WHERE item_id = ? AND memorized = 0 AND view_type = ? LIMIT 1",
                    {item.GetRecNum(), TVIEW_BUILDASSEMBLY});
    isOnBuild = line.Next();
    return line.GetStatus();
}

void ItemHistRegen(const ElementRef& item) {
    DBMgr::DMTransactionHelper transaction;
    PrepareWith("INSERT INTO stock_changes VALUES (?)", {item.GetRecNum()}).RunInTransaction();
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
    if (--timesDisabled > 0) return;
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    // An open transaction sees to it at its end, and after a failure the next one does.
    if (file && !file->GetDatabase().InTransaction()) {
        DBMgr::DMTransactionHelper().Commit().LogFailure();
    }
}

void NoteItemsOfLines(const char* field, int recNum) {
    PrepareWith(std::string("INSERT INTO stock_changes SELECT item_id FROM transaction_lines"
                            " WHERE item_id IS NOT NULL AND ") +
                    field + " = ?",
                {recNum})
        .RunInTransaction();
}
