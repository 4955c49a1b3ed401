#include "platform/entrymill/stock_checks.h"

#include "platform/choicebook/prefs.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/item_types.h"
#include "platform/entrymill/statement.h"
#include "platform/rollbook/list_search.h"
#include "platform/toolbench/stored_values.h"

using namespace OvEnumerations;

namespace {

// What would be left of the line's item, at its site or at all of them.
Util::Status GetLeft(const TransTag& trans, std::size_t last, bool atSite, BalType& onHand,
                     BalType& left) {
    const TargType& line = trans.lines[last];
    const int site = atSite ? line.GetSite().GetRecNum() : 0;
    // What the transaction has in the file gives way to what it has now.
    DBMgr::Statement sum = PrepareWith(
        "SELECT SUM(on_hand) FROM (" + ItemHistSelectLines() +
            " AND item_id = ? AND (? = 0 OR site_id = ?) AND transaction_id <> ?) lines",
        {line.GetItem().GetRecNum(), site, site, trans.master.GetRecNum()});
    left = onHand = BalType::FromUnits(sum.Next() ? sum.GetInt(0) : 0, BalType::quantity);
    for (std::size_t at = 0; at <= last; ++at) {
        const TargType& other = trans.lines[at];
        if (other.GetItem() == line.GetItem() && (!atSite || other.GetSite() == line.GetSite()))
            BalAddPtr(&left, other.GetQuantityHeuristic());
    }
    return sum.GetStatus();
}

}  // namespace

bool TakesFromStock(const TargType& line) {
    const ElementRef named = line.GetItem();
    if (!named.IsValid() || named.GetRecNum() == endOfGroupItem ||
        !line.GetQuantityHeuristic().IsNegative()) {
        return false;
    }
    const auto item =
        EdListInstantiateClass(EdListTypeToList(EL_ITEM), named.GetRecNum(), featurePlain);
    return item &&
           (item->GetAbstractType() == ITEM_INVENTORY || item->GetAbstractType() == ITEM_ASSEMBLY);
}

bool HasEnoughOnHand(const TransTag& trans, std::size_t line) {
    BalType onHand, left;
    return !TakesFromStock(trans.lines[line]) ||
           (GetLeft(trans, line, false, onHand, left).Succeeded() && !left.IsNegative());
}

Util::Status CheckStock(const TransTag& trans, StockProblem& problem) {
    // A file without preferences has none of these rules.
    if (!PrefGetPrefHandleRef() || trans.master.GetPending() ||
        nonPostingViews.Test(trans.GetViewType())) {
        return {};
    }
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    for (std::size_t at = 0; at < trans.lines.size(); ++at) {
        const TargType& line = trans.lines[at];
        if (!TakesFromStock(line)) continue;
        problem = {line.GetItem().GetRecNum(), line.GetSite().GetRecNum(), {}};
        BalType left;
        if (preferences.GetPreventNegativeQOH()) {
            const Util::Status read = GetLeft(trans, at, false, problem.quantity, left);
            if (read.Failed()) return read;
            if (left.IsNegative()) return {StockResult::notOnHand, "There is too little on hand."};
        }
        if (line.GetSite().IsValid() && preferences.GetBlockIfSiteQtyNegative()) {
            const Util::Status read = GetLeft(trans, at, true, problem.quantity, left);
            if (read.Failed()) return read;
            if (left.IsNegative())
                return {StockResult::notAtSite, "There is too little at the site."};
        }
        if (preferences.IsSerialLotNumberEnabled() && preferences.GetSerialNumberMandatory() &&
            line.GetSerialLotNumber().empty()) {
            return {StockResult::noSuchSerialNumber, "A serial or lot number is missing."};
        }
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
        m_changes.erase(m_changes.begin());
        DBMgr::Statement history = PrepareWith(
            "SELECT transaction_id, view_type, date, SUM(on_hand) FROM (" + ItemHistSelectLines() +
                " AND item_id = ?) lines WHERE posts = 1 GROUP BY transaction_id, view_type, date"
                " ORDER BY date, transaction_id",
            {item});
        std::vector<int> lacking;
        for (std::int64_t onHand = 0; history.Next();) {
            const std::int64_t moved = history.GetInt(3);
            if (history.GetInt(1) == TVIEW_BUILDASSEMBLY && moved < 0 && onHand + moved < 0 &&
                GetDate(history, 2) >= since) {
                lacking.push_back(static_cast<int>(history.GetInt(0)));
            } else {
                onHand += moved;
            }
        }
        if (history.GetStatus().Failed()) return history.GetStatus();
        for (const int recNum : lacking) {
            MasterType build;
            if (!build.Read(recNum)) return {Result::fail, "A build can't be read."};
            build.SetPending(true);
            if (const Util::Status status = build.Save(); status.Failed()) return status;
            m_wasBuildMadePending = true;
            for (const int recNumOfLine : build.GetLines()) {
                TargType line;
                if (!line.Read(recNumOfLine) || line.GetQuantity() <= BalType()) continue;
                const auto change = m_changes.emplace(line.GetItem().GetRecNum(), since).first;
                change->second = std::min(change->second, build.GetDate());
            }
        }
    }
    return {};
}
