// What a change of an item's account or tax agency does to the transactions that name the item.
#include <algorithm>
#include <optional>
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

// Whatever is sold from stock has three lines in the sale: what it brings in, what it costs and
// what the stock loses. The last two have no price and cancel each other out, whichever accounts
// they have. Answers to which of these two the line belongs, if to any.
std::optional<ItemAccntChangedTag> GetSideOfStock(const TargType& line) {
    std::vector<TargType> unpaired;
    BalType quantity;
    for (const int recNum : line.GetMaster().GetLines()) {
        TargType other;
        if (!other.Read(recNum) || !(other.GetItem() == line.GetItem())) continue;
        BalAddPtr(&quantity, other.GetQuantityHeuristic());
        if (other.GetUnitPrice().IsZero()) unpaired.push_back(other);
    }
    // From the end, since an item can be sold at cost: the sale itself comes first.
    while (!unpaired.empty()) {
        const TargType last = unpaired.back();
        unpaired.pop_back();
        const auto cancels = std::ranges::find(unpaired.rbegin(), unpaired.rend(),
                                               BalNegate(last.GetAmount()), &TargType::GetAmount);
        if (cancels == unpaired.rend()) continue;
        if (last.GetRecNum() == line.GetRecNum() || cancels->GetRecNum() == line.GetRecNum()) {
            const bool isStock = line.GetAmount().IsNegative() == quantity.IsNegative();
            return isStock ? itemAssetChanged : itemCostChanged;
        }
        unpaired.erase(std::next(cancels).base());
    }
    return {};
}

// Whether the line has its account from the one that changes. One account may be several of the
// item's at once, and what has moved to another one must not go on from there.
bool FollowsAccount(const TargType& line, TViewType view, const CItem& item,
                    const ElementRef& oldAccnt, ItemAccntChangedTag change) {
    const bool buys = TEditViewIsPurchase(view), hasStock = item.IsInventoryOrAssembly();
    if (hasStock && (buys || view == TVIEW_INVENTORYADJUST || view == TVIEW_BUILDASSEMBLY)) {
        return change == itemAssetChanged;
    }
    if (buys) return change != itemIncomeChanged;
    if (!salesViews.Test(view)) return true;
    if (!hasStock) return change != itemAssetChanged;
    if (const auto side = GetSideOfStock(line)) return *side == change;
    return change == itemIncomeChanged || !(ElementRef(item.GetPostAccnt()) == oldAccnt);
}

Util::Status TransUpdateItemAccnt(const CItem& item, const ElementRef& oldAccnt,
                                  const ElementRef& newAccnt, ItemAccntChangedTag change) {
    return ChangeTargs(item, [&](TargType& line) {
        if (!(line.GetAccnt() == oldAccnt) || oldAccnt.GetRecNum() == 0) return false;
        const MasterType master = line.GetMaster();
        if (master.GetMemorized() ||
            !FollowsAccount(line, master.GetViewType(), item, oldAccnt, change)) {
            return false;
        }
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
