// What a change of an item's account or tax agency does to the transactions that name the item.
#include <algorithm>
#include <iterator>
#include <map>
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
#include "platform/rollbook/moved_lines.h"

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
// and what that costs. The last two are known by having neither price nor quantity, by the item's
// accounts for them, and by cancelling each other out.
class StockInSales {
  public:
    // What the sales have is the old account of each change, and otherwise the item's own.
    StockInSales(const CItem& item, const std::vector<ItemAccntChange>& changes)
        : m_item(item),
          m_income(item.GetPostAccnt()),
          m_stock(item.GetInvAccnt()),
          m_cost(item.GetCogsAccnt()) {
        for (const ItemAccntChange& change : changes) {
            if (change.which == itemIncomeChanged) m_income = change.oldAccnt;
            if (change.which == itemAssetChanged) m_stock = change.oldAccnt;
            if (change.which == itemCostChanged) m_cost = change.oldAccnt;
        }
    }

    // Which of the item's accounts the line belongs in.
    ItemAccntChangedTag GetSide(const TargType& line) {
        if (m_sales.insert(line.GetMasterRecNum()).second) Read(line.GetMaster());
        const auto found = m_sides.find(line.GetRecNum());
        return found == m_sides.end() ? itemIncomeChanged : found->second;
    }

  private:
    // The cost can be in an account that the item no longer has.
    bool AreStockAndCost(const TargType& line, const TargType& other, bool inOwnAccounts) const {
        const auto are = [&](const ElementRef& stock, const ElementRef& cost) {
            return stock == m_stock && (cost == m_cost || !inOwnAccounts);
        };
        const ElementRef &account = line.GetAccnt(), &others = other.GetAccnt();
        return line.GetAmount() == BalNegate(other.GetAmount()) &&
               (are(account, others) || are(others, account));
    }
    void Read(const MasterType& sale) {
        std::vector<TargType> sold, unpaired;
        std::vector<std::pair<TargType, TargType>> pairs;
        TargType first;
        // From the end, since an item can be sold at cost: the sale itself comes first.
        for (const int recNum : sale.GetLines() | std::views::reverse) {
            TargType line;
            if (!line.Read(recNum) || !(line.GetItem() == m_item)) continue;
            first = line;
            const bool isSold = line.GetUnitPrice().IsNonZero() || line.GetQuantity().IsNonZero();
            (isSold ? sold : unpaired).push_back(line);
        }
        for (const bool inOwnAccounts : {true, false}) {
            for (const TargType& line : std::exchange(unpaired, {})) {
                const auto other =
                    std::find_if(unpaired.rbegin(), unpaired.rend(), [&](const TargType& later) {
                        return AreStockAndCost(line, later, inOwnAccounts);
                    });
                if (other == unpaired.rend()) {
                    unpaired.push_back(line);
                } else {
                    pairs.emplace_back(line, *other);
                    unpaired.erase(std::next(other).base());
                }
            }
        }
        if (sold.empty()) {
            // What cancels out can also be a sale and its return, both entered by their amounts.
            if (unpaired.empty() && m_stock == m_cost) return;
            sold.push_back(first);
        }
        // What is left corrects a price, or is sold by its amount alone. In an account without
        // sales it is stock that came in several amounts, or its cost.
        std::set<int> soldIn{m_income.GetRecNum()};
        for (const TargType& line : sold) soldIn.insert(line.GetAccnt().GetRecNum());
        for (const TargType& line : unpaired) {
            const ElementRef& account = line.GetAccnt();
            if (soldIn.contains(account.GetRecNum())) continue;
            if (account == m_cost) m_sides[line.GetRecNum()] = itemCostChanged;
            if (account == m_stock) m_sides[line.GetRecNum()] = itemAssetChanged;
        }
        for (std::size_t at = 0; at < pairs.size(); ++at) {
            TellApart(pairs[at].first, pairs[at].second, sold[std::min(at, sold.size() - 1)]);
        }
    }
    void TellApart(const TargType& first, const TargType& second, const TargType& sold) {
        bool firstIsStock = first.GetAccnt() == m_stock;
        if (first.GetAccnt() == second.GetAccnt()) {
            // The stock loses what is sold, and gains what is returned.
            const BalType& moved =
                sold.GetQuantity().IsZero() ? sold.GetAmount() : sold.GetQuantity();
            const bool loses = moved.IsNegative();
            firstIsStock = (first.GetAmount() <= second.GetAmount()) == loses;
        }
        m_sides[first.GetRecNum()] = firstIsStock ? itemAssetChanged : itemCostChanged;
        m_sides[second.GetRecNum()] = firstIsStock ? itemCostChanged : itemAssetChanged;
    }

    const ElementRef m_item;
    ElementRef m_income, m_stock, m_cost;
    std::set<int> m_sales;                       // by their record numbers
    std::map<int, ItemAccntChangedTag> m_sides;  // by those of the lines of stock and cost
};

Util::Status TransUpdateItemAccnt(const CItem& item, const std::vector<ItemAccntChange>& changes) {
    constexpr TViewBitset stockViews{TVIEW_INVENTORYADJUST, TVIEW_BUILDASSEMBLY, TVIEW_SITETRANSFER,
                                     TVIEW_BINTRANSFER};
    const bool hasStock = item.IsInventoryOrAssembly();
    StockInSales stock(item, changes);
    // One account may be several of the item's at once.
    const auto follows = [&](const TargType& line, TViewType view, ItemAccntChangedTag which) {
        if (TEditViewIsPurchase(view) || stockViews.Test(view)) {
            return hasStock ? which == itemAssetChanged : which != itemIncomeChanged;
        }
        if (!salesViews.Test(view)) return true;
        return hasStock ? which == stock.GetSide(line) : which != itemAssetChanged;
    };
    return ChangeTargs(item, [&](TargType& line) {
        for (const auto& [which, newAccnt, oldAccnt, onlyMemorized, wasAsked] : changes) {
            if (onlyMemorized || oldAccnt.GetRecNum() == 0 || !(line.GetAccnt() == oldAccnt)) {
                continue;
            }
            const MasterType master = line.GetMaster();
            if (master.GetMemorized()) return false;
            if (!follows(line, master.GetViewType(), which)) continue;
            if (wasAsked) CNotify<CNotifyDataLineMoving>::NotifyAll({item, line, newAccnt});
            line.SetAccnt(newAccnt);
            return true;
        }
        return false;
    });
}

Util::Status TransUpdateItemVendor(const ElementRef& item, const ElementRef& vendor,
                                   const ElementRef& oldVendor) {
    return ChangeTargs(item, [&](TargType& line) {
        const bool isOwedToOther = oldVendor.IsValid() && !(line.GetName() == oldVendor);
        if (isOwedToOther || line.GetName() == vendor || line.GetMaster().GetMemorized()) {
            return false;
        }
        CNotify<CNotifyDataLineMoving>::NotifyAll({item, line, vendor});
        line.SetName(vendor);
        return true;
    });
}

}  // namespace

const CAccnt& GetCostAccnt(const CItem& item) {
    const bool hasTwoSides = item.Has(ItemKind::stock) || item.GetIsPassedThru();
    return hasTwoSides ? item.GetCogsAccnt() : item.GetPostAccnt();
}

Util::Status ItemReplaceAccnts(const ElementRef& item,
                               const std::vector<ItemAccntChange>& changes) {
    constexpr int changingAccount = 57;
    if (changes.empty()) return {};
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) {
        return Util::Status(Result::fail, "Others have the company file open.");
    }
    return ChangeLines(
        changingAccount,
        [&] { return TransUpdateItemAccnt(CItem(item.GetRecNum(), featurePlain), changes); },
        [&] {
            Util::Status status;
            for (const ItemAccntChange& change : changes) {
                if (status.Failed() || !(change.which & itemOnlyAccntChanged)) continue;
                status = MTransItemReplaceAccnt(item, change.newAccnt, change.which);
            }
            return status;
        });
}

Util::Status ItemReplaceAccnt(const ElementRef& item, const ElementRef& newAccnt,
                              const ElementRef& oldAccnt, ItemAccntChangedTag change,
                              bool onlyMemorized) {
    return ItemReplaceAccnts(item, {{change, newAccnt, oldAccnt, onlyMemorized}});
}

Util::Status ItemReplaceVendor(const ElementRef& item, const ElementRef& vendor,
                               const ElementRef& oldVendor, bool onlyMemorized) {
    constexpr int changingVendor = 70;
    return ChangeLines(
        changingVendor,
        [&] {
            return onlyMemorized ? Util::Status() : TransUpdateItemVendor(item, vendor, oldVendor);
        },
        [&] { return MTransItemReplaceVendor(item, vendor); });
}
