// What a change of an item's account or tax agency does to the transactions that name the item.
#include <algorithm>
#include <functional>
#include <map>
#include <optional>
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
// and what that costs. The last two have neither price nor quantity and cancel each other out.
// Where both are in one account, only one of them leaves it.
class StockInSales {
  public:
    StockInSales(const ElementRef& item, const ElementRef& oldAccnt, ItemAccntChangedTag change)
        : m_item(item), m_oldAccnt(oldAccnt), m_change(change) {}

    // Whether the line leaves the account; nothing when it can't be told from the sale.
    std::optional<bool> Leaves(const TargType& line) {
        if (m_sales.insert(line.GetMasterRecNum()).second) Decide(line.GetMaster());
        const auto decided = m_decided.find(line.GetRecNum());
        return decided == m_decided.end() ? std::nullopt : std::optional(decided->second);
    }

  private:
    static bool IsSold(const TargType* line) {
        return !line->GetUnitPrice().IsZero() || !line->GetQuantity().IsZero();
    }
    void Decide(const MasterType& sale) {
        std::vector<TargType> lines;
        for (const int recNum : sale.GetLines()) {
            if (TargType line; line.Read(recNum) && line.GetItem() == m_item) lines.push_back(line);
        }
        std::vector<const TargType*> left, sold;
        for (const TargType& line : lines) {
            (IsSold(&line) ? sold : left).push_back(&line);
        }
        std::vector<std::pair<const TargType*, const TargType*>> pairs;
        // From the end, since an item can be sold at cost: the sale itself comes first.
        while (!left.empty()) {
            const TargType* last = left.back();
            left.pop_back();
            const auto other = std::find_if(left.rbegin(), left.rend(), [&](const TargType* line) {
                return line->GetAmount() == BalNegate(last->GetAmount());
            });
            if (other == left.rend()) {
                sold.push_back(last);
                continue;
            }
            pairs.emplace_back(*other, last);
            left.erase(std::next(other).base());
        }
        // What is left without a price or quantity then only corrects what the sale brings in,
        // unless a correction has been taken for it that happens to be of the same amount.
        const bool hasCorrections =
            !pairs.empty() && std::cmp_equal(std::ranges::count_if(sold, IsSold), pairs.size());
        const auto isBesideSale = [&](const TargType* line) {
            return std::ranges::any_of(lines, [&](const TargType& other) {
                return IsSold(&other) && other.GetAccnt() == line->GetAccnt();
            });
        };
        for (const TargType* line : sold) {
            if (IsSold(line) || pairs.size() == sold.size() ||
                (hasCorrections && isBesideSale(line))) {
                m_decided[line->GetRecNum()] = m_change == itemIncomeChanged;
            }
        }
        if (hasCorrections) std::erase_if(sold, std::not_fn(IsSold));
        // Without stock, what is sold and what is returned can cancel each other out too.
        if (pairs.size() > sold.size()) return;
        std::ranges::sort(sold, std::greater());  // the latest first, as the pairs come
        for (std::size_t at = 0; at < pairs.size(); ++at) {
            const auto& [first, second] = pairs[at];
            const bool comesBack = !sold[at]->GetQuantityHeuristic().IsNegative();
            const bool firstIsStock = comesBack ? first->GetAmount() >= second->GetAmount()
                                                : first->GetAmount() <= second->GetAmount();
            const bool firstChanges = firstIsStock == (m_change == itemAssetChanged);
            Decide(*first, *second, firstChanges);
            Decide(*second, *first, !firstChanges);
        }
    }
    void Decide(const TargType& line, const TargType& other, bool changes) {
        m_decided[line.GetRecNum()] =
            m_change != itemIncomeChanged && (changes || !(other.GetAccnt() == m_oldAccnt));
    }

    const ElementRef m_item, m_oldAccnt;
    const ItemAccntChangedTag m_change;
    std::set<int> m_sales;
    std::map<int, bool> m_decided;  // by the record numbers of the lines
};

Util::Status TransUpdateItemAccnt(const CItem& item, const ElementRef& oldAccnt,
                                  const ElementRef& newAccnt, ItemAccntChangedTag change) {
    constexpr TViewBitset stockViews{TVIEW_INVENTORYADJUST, TVIEW_BUILDASSEMBLY, TVIEW_SITETRANSFER,
                                     TVIEW_BINTRANSFER};
    const bool hasStock = item.IsInventoryOrAssembly();
    const bool isForSales = ElementRef(item.GetPostAccnt()) == oldAccnt;
    StockInSales stock(item, oldAccnt, change);
    // One account may be several of the item's at once, and what has moved to another one must not
    // go on from there.
    const auto follows = [&](const TargType& line, TViewType view) {
        if (TEditViewIsPurchase(view) || stockViews.Test(view)) {
            return hasStock ? change == itemAssetChanged : change != itemIncomeChanged;
        }
        if (!salesViews.Test(view)) return true;
        if (!hasStock) return change != itemAssetChanged;
        return stock.Leaves(line).value_or(change == itemIncomeChanged || !isForSales);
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
