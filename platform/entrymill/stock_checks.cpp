/*
 * Works out what saving a transaction would do to the stock, and which builds lack components once
 * history has changed. CheckStock first weighs quantities, adding the difference between new and
 * stored lines to what the file has, and then looks for missing serial numbers. The update engine
 * goes from changed items to the builds that lack them, and on to what those builds made, until no
 * item is left. Both rest on ItemHistSelectLines, whose text has to end within a condition because
 * ` AND ...` is appended to it.
 */
#include "platform/entrymill/stock_checks.h"

#include <span>
#include <utility>

#include "platform/choicebook/prefs.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/item_types.h"
#include "platform/entrymill/statement.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/row_value.h"
#include "platform/toolbench/stored_values.h"

using namespace OvEnumerations;

namespace {

// Stands in the place of a site for the total. As it sorts before positive record numbers,
// CheckQuantities meets an item's total before its sites.
constexpr int everySite = 0;

// What a transaction adds to the stock, in the units of BalType, by item and site: at each site
// that its lines name, and altogether.
using StockChange = std::map<std::pair<int, int>, std::int64_t>;

// 5 units at site 2 add 5 under {item, 0} and 5 under {item, 2}; without a site they add to the
// first alone.
void Add(StockChange& change, int item, int site, std::int64_t units) {
    change[{item, everySite}] += units;
    if (site != everySite) change[{item, site}] += units;
}

// As ItemHistSelectLines has it: the bill for an item receipt brings no goods.
bool MovesStock(const TransTag& trans, const TargType& line) {
    if (!line.GetItem().IsValid()) return false;
    // A bill's line counts if its account is the item's inventory account, or if either of the two
    // is not known.
    const int account = GetRowValue<int>(line.GetItem(), "inventory_account_id");
    return trans.GetViewType() != TVIEW_BILL || account == 0 || !line.GetAccnt().IsValid() ||
           line.GetAccnt().GetRecNum() == account;
}

// What doesn't post adds nothing in SumLines, and CheckStock asks it for no serial numbers.
bool Posts(const TransTag& trans) {
    return !trans.master.GetMemorized() && !trans.master.GetPending() &&
           !nonPostingViews.Test(trans.GetViewType());
}

// Of the first lines.
StockChange SumLines(const TransTag& trans, std::size_t count) {
    StockChange sums;
    for (const TargType& line : std::span(trans.lines).first(Posts(trans) ? count : 0)) {
        if (MovesStock(trans, line))
            Add(sums, line.GetItem().GetRecNum(), line.GetSite().GetRecNum(),
                line.GetQuantityHeuristic().GetUnits());
    }
    return sums;
}

// Leaves new minus stored: a line changed from -2 to -6 leaves -4. Items whose lines were removed
// appear too, with their stored quantity reversed.
Util::Status SubtractStored(int transaction, StockChange& change) {
    DBMgr::Statement lines = PrepareWith("SELECT item_id, site_id, on_hand FROM (" +
                                             ItemHistSelectLines() + " AND transaction_id = ?)",
                                         {transaction});
    while (lines.Next())
        Add(change, static_cast<int>(lines.GetInt(0)), static_cast<int>(lines.GetInt(1)),
            -lines.GetInt(2));
    return lines.GetStatus();
}

Util::Status ReadOnHand(int item, int site, std::int64_t& units) {
    // `site` is bound twice: 0 makes the first test true for each row, another number leaves the
    // choice to the second.
    DBMgr::Statement sum = PrepareWith("SELECT SUM(on_hand) FROM (" + ItemHistSelectLines() +
                                           " AND item_id = ? AND (? = 0 OR site_id = ?)) lines",
                                       {item, site, site});
    units = sum.Next() ? sum.GetInt(0) : 0;
    return sum.GetStatus();
}

bool IsKeptInStock(int recNum) {
    if (recNum == endOfGroupItem) return false;
    const auto item = EdListInstantiateClass(EdListTypeToList(EL_ITEM), recNum, featurePlain);
    return item &&
           (item->GetAbstractType() == ITEM_INVENTORY || item->GetAbstractType() == ITEM_ASSEMBLY);
}

// An item can say for itself whether it has numbers, and whether they have to be entered.
bool NeedsSerialNumber(const ElementRef& item, const PrefsTag& preferences) {
    constexpr std::int16_t asCompany = -1, yes = 1;
    const auto is = [&](const char* column, bool companys) {
        const auto own = GetRowValue<std::int16_t>(item, column);
        return own == asCompany ? companys : own == yes;
    };
    // The company's switch for tracking has been tested by then, hence `true`. An item with -1 for
    // tracking and 0 for mandatory needs no number.
    return preferences.IsSerialLotNumberEnabled() && is("serial_tracked", true) &&
           is("serial_mandatory", preferences.GetSerialNumberMandatory());
}

// Numbers may have become mandatory since the line was posted without one.
bool WasPostedWithoutNumber(const TargType& line) {
    // Such a line may be saved again while item and quantity stay the same. If its transaction was
    // still pending, it had not been posted and gets no exception.
    TargType stored;
    return line.GetRecNum() != 0 && stored.Read(line.GetRecNum()) &&
           stored.GetSerialLotNumber().empty() && stored.GetItem() == line.GetItem() &&
           stored.GetQuantityHeuristic() == line.GetQuantityHeuristic() &&
           !stored.GetMaster().GetPending();
}

// Only where the transaction takes more than it brings, compared with what it has in the file.
Util::Status CheckQuantities(const TransTag& trans, const PrefsTag& preferences,
                             StockProblem& problem) {
    const bool guardsAll = preferences.GetPreventNegativeQOH(),
               guardsSites = preferences.GetBlockIfSiteQtyNegative();
    if (!guardsAll && !guardsSites) return {};
    // The stock in the file already contains the stored lines, so just the difference is added.
    // With 3 on hand and a line changed from -2 to -6, units is -4, and 3 - 4 = -1 is refused;
    // `problem` then reports the 3.
    StockChange change = SumLines(trans, trans.lines.size());
    Util::Status status = SubtractStored(trans.master.GetRecNum(), change);
    for (const auto& [place, units] : change) {
        const auto [item, site] = place;
        const bool isGuarded = site == everySite ? guardsAll : guardsSites;
        if (status.Failed()) return status;
        if (units >= 0 || !isGuarded || !IsKeptInStock(item)) continue;
        std::int64_t onHand = 0;
        status = ReadOnHand(item, site, onHand);
        // A failed read is returned by the test at the top of the next round, or after the loop.
        if (status.Failed() || onHand + units >= 0) continue;
        problem = {item, site, BalType::FromUnits(onHand, BalType::quantity)};
        return site == everySite
                   ? Util::Status(StockResult::notOnHand, "There is too little on hand.")
                   : Util::Status(StockResult::notAtSite, "There is too little at the site.");
    }
    return status;
}

// The builds since then that took more of the item than there was. A day has no order: what came in
// on the day of a build was there for it, whichever of the two was entered first.
Util::Status FindLacking(int item, DateType32 since, std::vector<int>& lacking) {
    DBMgr::Statement history = PrepareWith(
        "SELECT transaction_id, view_type, date, SUM(on_hand) FROM (" + ItemHistSelectLines() +
            " AND item_id = ?) lines WHERE posts = 1 GROUP BY transaction_id, view_type, date"
            " ORDER BY date, SUM(on_hand) < 0, transaction_id",
        {item});
    for (std::int64_t onHand = 0; history.Next();) {
        const std::int64_t moved = history.GetInt(3);
        // A lacking build isn't taken off the running stock, since it is about to become pending:
        // with 5 on hand, builds of -6 and then -4 list the first and leave 1. Builds before
        // `since` are taken off even when they lack stock.
        if (history.GetInt(1) == TVIEW_BUILDASSEMBLY && moved < 0 && onHand + moved < 0 &&
            GetDate(history, 2) >= since) {
            lacking.push_back(static_cast<int>(history.GetInt(0)));
        } else {
            onHand += moved;
        }
    }
    return history.GetStatus();
}

}  // namespace

bool TakesFromStock(const TargType& line) {
    return line.GetItem().IsValid() && line.GetQuantityHeuristic().IsNegative() &&
           IsKeptInStock(line.GetItem().GetRecNum());
}

// With 5 on hand, a new transaction with two lines of -3 passes at the first, which leaves 2, and
// fails at the second. False also when the stock can't be read.
bool HasEnoughOnHand(const TransTag& trans, std::size_t line) {
    if (!TakesFromStock(trans.lines[line])) return true;
    const int item = trans.lines[line].GetItem().GetRecNum();
    std::int64_t onHand = 0;
    return ReadOnHand(item, everySite, onHand).Succeeded() &&
           onHand + SumLines(trans, line + 1)[{item, everySite}] >= 0;
}

Util::Status CheckStock(const TransTag& trans, StockProblem& problem) {
    // A file without preferences has none of these rules.
    if (!PrefGetPrefHandleRef()) return {};
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    // Comes before the test for posting: a receipt that is made pending takes its stored goods
    // away again, which can leave too little.
    const Util::Status status = CheckQuantities(trans, preferences, problem);
    if (status.Failed() || !Posts(trans)) return status;
    for (const TargType& line : trans.lines) {
        if (!line.GetSerialLotNumber().empty() || !NeedsSerialNumber(line.GetItem(), preferences) ||
            !TakesFromStock(line) || WasPostedWithoutNumber(line)) {
            continue;
        }
        problem = {line.GetItem().GetRecNum(), line.GetSite().GetRecNum(), {}};
        return {StockResult::noSuchSerialNumber, "A serial or lot number is missing."};
    }
    return {};
}

std::unique_ptr<ItemHistoryUpdateEngine> ItemHistoryUpdateEngine::FactoryCreate(Changes changes) {
    auto engine = std::make_unique<ItemHistoryUpdateEngine>();
    engine->m_changes = std::move(changes);
    return engine;
}

Util::Status ItemHistoryUpdateEngine::Update() {
    // An assembly that isn't built any more may be missing from later builds in its turn.
    while (!m_changes.empty()) {
        const auto [item, since] = *m_changes.begin();
        // Removed before the work on it, so that a build made pending below can enter the same
        // item again.
        m_changes.erase(m_changes.begin());
        std::vector<int> lacking;
        if (const Util::Status found = FindLacking(item, since, lacking); found.Failed())
            return found;
        for (const int recNum : lacking) {
            MasterType build;
            if (!build.Read(recNum)) return {Result::fail, "A build can't be read."};
            build.SetPending(true);
            if (const Util::Status status = build.Save(); status.Failed()) return status;
            m_wasBuildMadePending = true;
            for (const int recNumOfLine : build.GetLines()) {
                TargType line;
                // Lines with a positive quantity are what the build made, and later builds may
                // miss it. Its components need no new look, as they are no longer taken.
                if (!line.Read(recNumOfLine) || line.GetQuantity() <= BalType()) continue;
                const auto change = m_changes.emplace(line.GetItem().GetRecNum(), since).first;
                // An entry already waiting moves back to the build's day if that is earlier. A new
                // one keeps `since`, which is no later than the build.
                change->second = std::min(change->second, build.GetDate());
            }
        }
    }
    return {};
}
