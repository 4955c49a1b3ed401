/*
 * Changes the lines and headers of memorized transactions that name a given item or other list
 * element, and passes over those of ordinary transactions. The account and vendor walkers share
 * one filter, which looks up each line's header, while the two for merges test the header
 * themselves. Each callback answers whether its record was changed, so one that already has the
 * new value is left alone.
 */
#include "lists/memorized/el_mtran_walkers.h"

#include "lists/memorized/el_mtran_lines.h"
#include "platform/entrymill/transactions.h"
#include "platform/frontdesk/main_window.h"
#include "platform/toolbench/dates.h"

namespace {

Util::Status ChangeItemLines(const ElementRef& item,
                             const std::function<bool(TargType&, TViewType)>& change) {
    return ChangeTargs(item, [&](TargType& line) {
        const MasterType master = line.GetMaster();
        if (!master.GetMemorized()) return false;
        Percent(1);
        return change(line, master.GetViewType());
    });
}

}  // namespace

Util::Status MTransItemReplaceAccnt(const ElementRef& item, const ElementRef& newAccnt,
                                    ItemAccntChangedTag change) {
    constexpr int onSales = 1, onPurchases = 2;
    return ChangeItemLines(item, [&](TargType& line, TViewType view) {
        const bool buys = TEditViewIsPurchase(view) || view == TVIEW_INVENTORYADJUST;
        // A view belongs to one side at most, and sales are tested first. With `change` 1 a bill
        // has side 2, and 1 & 2 is 0, so its lines stay.
        const int side = salesViews.Test(view) ? onSales : buys ? onPurchases : 0;
        if (!(change & side) || line.GetAccnt() == newAccnt) return false;
        if (side == onSales && IsStockOrCost(line)) return false;
        line.SetAccnt(newAccnt);
        return true;
    });
}

Util::Status MTransItemReplaceVendor(const ElementRef& item, const ElementRef& vendor) {
    return ChangeItemLines(item, [&](TargType& line, TViewType) {
        if (line.GetName() == vendor) return false;
        line.SetName(vendor);
        return true;
    });
}

Util::Status MTransUpdateItemInMasters(CAbstractEdListElement& merged,
                                       CAbstractEdListElement& into) {
    return ChangeMasters(merged, [&](MasterType& master) {
        return master.GetMemorized() && merged.UpdateItemInMaster(&master, into);
    });
}

Util::Status MTransUpdateItemInTargs(CAbstractEdListElement& merged, CAbstractEdListElement& into) {
    return ChangeTargs(merged, [&](TargType& line) {
        MasterType master = line.GetMaster();
        // The test for a memorized header comes first, because UpdateItemInTarg already changes
        // the line.
        if (!master.GetMemorized() || !merged.UpdateItemInTarg(&line, into)) return false;
        // A header that can't be written has doomed the walk's transaction.
        if (!master.GetDate().IsSet()) {
            master.SetDate(GetSystemDate());
            master.Write();
        }
        return true;
    });
}
