// What a change of an item's account or tax agency does to the transactions that name the item.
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

Util::Status TransUpdateItemAccnt(const CItem& item, const ElementRef& oldAccnt,
                                  const ElementRef& newAccnt, ItemAccntChangedTag change) {
    // One account may take both the income and the expense, of which only one moves.
    const bool keepsSales =
        change == itemAssetChanged && ElementRef(item.GetPostAccnt()) == oldAccnt;
    // What comes into stock has the asset account, also where that takes the income or cost too.
    const bool keepsStock = change != itemAssetChanged && item.IsInventoryOrAssembly();
    return ChangeTargs(item, [&](TargType& line) {
        const MasterType master = line.GetMaster();
        const TViewType view = master.GetViewType();
        const bool buys = TEditViewIsPurchase(view);
        const bool stocks = buys || view == TVIEW_INVENTORYADJUST || view == TVIEW_BUILDASSEMBLY;
        if (!(line.GetAccnt() == oldAccnt) || oldAccnt.GetRecNum() == 0 || master.GetMemorized() ||
            (change == itemIncomeChanged && buys) || (keepsStock && stocks) ||
            (keepsSales && salesViews.Test(view))) {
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
