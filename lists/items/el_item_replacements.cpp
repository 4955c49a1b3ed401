// What a change of an item's account or tax agency does to the transactions that name the item.
#include <algorithm>
#include <iterator>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"

namespace {

// Both steps or none.
template <class InTransactions, class InMemorized>
Util::Status ChangeLines(int working, InTransactions inTransactions, InMemorized inMemorized) {
    DoWorking(GetOVWinInstance(),
              GetMTransListPtr()->GetFileCount() + CDynamicPrefs::GetTotTargets(), Strings::working,
              working, 1);
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = inTransactions();
    if (status.Succeeded()) status = inMemorized();
    if (status.Succeeded()) status = transaction.Commit();
    EndWorking();
    if (status.Succeeded()) return status;
    constexpr int leftUnchanged = 1;
    const std::string told = Text(itemListTexts, leftUnchanged, status.GetMessage());
    Util::Ops::Log(Util::Ops::hardError, told);
    return Util::Status(status.GetCode(), told);
}

// Whatever is sold from stock has three lines in the sale: what it brings in, what the stock loses
// and what that costs. Where several of them are in one account, only one of these leaves it. The
// last two are known by having neither price nor quantity, and by cancelling each other out.
class StockInSales {
  public:
    StockInSales(const ElementRef& item, ItemAccntChangedTag change)
        : m_item(item), m_change(change) {}

    // Whether the line leaves its account, which is the one that changes.
    bool Leaves(const TargType& line) {
        if (m_sales.insert(line.GetMasterRecNum()).second) FindStaying(ReadLines(line.GetMaster()));
        return !m_staying.contains(line.GetRecNum());
    }

  private:
    // What one sale has of the item, from its end.
    struct Lines {
        std::vector<TargType> sold;
        std::vector<std::pair<TargType, TargType>> pairs;  // stock and cost, or cost and stock
        std::set<int> accounts, soldIn;
    };
    Lines ReadLines(const MasterType& sale) const {
        Lines lines;
        std::vector<TargType> unpaired;
        int firstAccount = 0;
        // From the end, since an item can be sold at cost: the sale itself comes first.
        for (const int recNum : sale.GetLines() | std::views::reverse) {
            TargType line;
            if (!line.Read(recNum) || !(line.GetItem() == m_item)) continue;
            firstAccount = line.GetAccnt().GetRecNum();
            lines.accounts.insert(firstAccount);
            if (line.GetUnitPrice().IsNonZero() || line.GetQuantity().IsNonZero()) {
                lines.soldIn.insert(firstAccount);
                lines.sold.push_back(line);
                continue;
            }
            const auto other = std::ranges::find(unpaired.rbegin(), unpaired.rend(),
                                                 BalNegate(line.GetAmount()), &TargType::GetAmount);
            if (other == unpaired.rend()) {
                unpaired.push_back(line);
            } else {
                lines.pairs.emplace_back(line, *other);
                unpaired.erase(std::next(other).base());
            }
        }
        if (lines.soldIn.empty()) lines.soldIn.insert(firstAccount);
        // These are sold by their amount alone, or correct a price.
        lines.sold.insert(lines.sold.end(), unpaired.begin(), unpaired.end());
        return lines;
    }
    void FindStaying(const Lines& lines) {
        const auto& [sold, pairs, accounts, soldIn] = lines;
        // Sales can be in several accounts, when earlier ones have stayed in the item's old one.
        const bool hasAccountForEach = accounts.size() > soldIn.size() + 1;
        // What cancels out can also be a sale and its return, both entered by their amounts alone.
        if (hasAccountForEach || sold.empty()) return;
        if (m_change == itemIncomeChanged) {
            for (const auto& [first, second] : pairs) {
                Keep(first);
                Keep(second);
            }
            return;
        }
        for (const TargType& line : sold) {
            if (soldIn.contains(line.GetAccnt().GetRecNum())) Keep(line);
        }
        for (std::size_t at = 0; at < pairs.size(); ++at) {
            const auto& [first, second] = pairs[at];
            if (!(first.GetAccnt() == second.GetAccnt())) continue;
            // The stock loses what is sold, and gains what is returned.
            const TargType& sale = sold[std::min(at, sold.size() - 1)];
            const bool loses = sale.GetQuantityHeuristic().IsNegative();
            const bool firstIsStock = (first.GetAmount() <= second.GetAmount()) == loses;
            Keep(firstIsStock == (m_change == itemAssetChanged) ? second : first);
        }
    }
    void Keep(const TargType& line) { m_staying.insert(line.GetRecNum()); }

    const ElementRef m_item;
    const ItemAccntChangedTag m_change;
    std::set<int> m_sales, m_staying;  // record numbers
};

Util::Status TransUpdateItemAccnt(const CItem& item, const ElementRef& oldAccnt,
                                  const ElementRef& newAccnt, ItemAccntChangedTag change) {
    constexpr TViewBitset stockViews{TVIEW_INVENTORYADJUST, TVIEW_BUILDASSEMBLY, TVIEW_SITETRANSFER,
                                     TVIEW_BINTRANSFER};
    const bool hasStock = item.IsInventoryOrAssembly();
    StockInSales stock(item, change);
    // One account may be several of the item's at once, and what has moved to another one must not
    // go on from there.
    const auto follows = [&](const TargType& line, TViewType view) {
        if (TEditViewIsPurchase(view) || stockViews.Test(view)) {
            return hasStock ? change == itemAssetChanged : change != itemIncomeChanged;
        }
        if (!salesViews.Test(view)) return true;
        if (!hasStock) return change != itemAssetChanged;
        return stock.Leaves(line);
    };
    return ChangeTargs(item, [&](TargType& line) {
        if (!(line.GetAccnt() == oldAccnt) || oldAccnt.GetRecNum() == 0) return false;
        const MasterType master = line.GetMaster();
        if (master.GetMemorized() || !follows(line, master.GetViewType())) return false;
        line.SetAccnt(newAccnt);
        return true;
    });
}

Util::Status TransUpdateItemVendor(const ElementRef& item, const ElementRef& vendor) {
    return ChangeTargs(item, [&](TargType& line) {
        if (line.GetName() == vendor || line.GetMaster().GetMemorized()) return false;
        line.SetName(vendor);
        return true;
    });
}

}  // namespace

Util::Status ItemReplaceAccnt(const ElementRef& item, const ElementRef& newAccnt,
                              const ElementRef& oldAccnt, ItemAccntChangedTag change,
                              bool onlyMemorized) {
    constexpr int changingAccount = 57;
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) {
        return Util::Status(Result::fail, "Others have the company file open.");
    }
    return ChangeLines(
        changingAccount,
        [&] {
            if (onlyMemorized) return Util::Status();
            return TransUpdateItemAccnt(CItem(item.GetRecNum(), featurePlain), oldAccnt, newAccnt,
                                        change);
        },
        [&] {
            return change & itemOnlyAccntChanged ? MTransItemReplaceAccnt(item, newAccnt, change)
                                                 : Util::Status();
        });
}

Util::Status ItemReplaceVendor(const ElementRef& item, const ElementRef& vendor) {
    constexpr int changingVendor = 70;
    return ChangeLines(
        changingVendor, [&] { return TransUpdateItemVendor(item, vendor); },
        [&] { return MTransItemReplaceVendor(item, vendor); });
}
