// What an item becomes that a repair of the company file brings back.
#include <set>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/sites/el_citem_site.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/transactions.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_references.h"
#include "platform/toolbench/dqe_wrapper.h"

using namespace OvEnumerations;

namespace {

bool IsTaxedWith(const CItem& item) {
    const auto any = [](const auto&) { return true; };
    return PrefGetPrefHandleRef()->GetDefaultTaxItem() == ElementRef(item) ||
           AnyNaming<CName>(item, any) || AnyNaming<CSalesTaxCode>(item, any);
}

bool TakesStock(const CAccnt& account) {
    return account.GetSpecial() == SPECIAL_INVENTORY ||
           AnyNaming<CItem>(account,
                            [&](const CItem& item) { return item.GetInvAccnt() == account; });
}

// Where transactions have put the item's stock; 0 if it had none. Only stock is adjusted. What goes
// into the same account as other stock counts as stock too: people can always change it to another
// type, but can't always make stock of what is in use.
int FindStockAccount(const CItem& item) {
    DQEWrapper lines;
    lines.SetSelect(QueryColumn::lineAccount);
    lines.SetSelect(QueryColumn::lineViewType);
    lines.SetStatement(QueryColumn::lineItem, DQE::equal, item.GetRecNum());
    if (lines.DoQuery().Failed()) return 0;
    std::set<int> others;
    for (bool more = lines.First(); more; more = lines.Next()) {
        const CAccnt account(lines.GetInteger(0), featurePlain);
        if (account.IsNotValid()) continue;
        if (lines.GetInteger(1) == TVIEW_INVENTORYADJUST ||
            (others.insert(account.GetRecNum()).second && TakesStock(account))) {
            return account.GetRecNum();
        }
    }
    return 0;
}

// What a lost item was is told by its parts, by its lines, which are still in the file, and by
// those who tax with it or have it in stock. Any other one gets a type that people can change.
ItemTypeType FindOutTypeOfLost(const CItem& item, const ItemType& record, int stockAccount) {
    const std::vector<int> parts = item.GetList()->GetCache()->GetChildren(item.GetRecNum());
    if (!parts.empty()) return CItem(parts.front(), featurePlain).GetType();
    if (record.components.GetLastValidCompCount() > 0) return ITEM_ASSEMBLY;
    const bool isTaxedWith = IsTaxedWith(item);
    if (!record.members.empty()) {
        const CItem member(record.members.begin()->second.item, featurePlain);
        return isTaxedWith || member.GetType() == ITEM_SALES_TAX ? ITEM_SALES_TAX_GROUP
                                                                 : ITEM_GROUP;
    }
    // Its group may be lost too.
    if (isTaxedWith || AnyNaming<CItem>(item, [](const CItem& whole) {
            return whole.GetType() == ITEM_SALES_TAX_GROUP || IsTaxedWith(whole);
        })) {
        return ITEM_SALES_TAX;
    }
    const bool isInStock =
        stockAccount != 0 || AnyNaming<CItemSite>(item, [](const auto&) { return true; });
    return isInStock ? ITEM_INVENTORY : ITEM_NON_INVENTORY;
}

}  // namespace

void CItem::InitRebuildRecord() {
    ItemType* record = IsNotNew() ? Writable() : nullptr;
    if (!record) return;
    const int stockAccount = FindStockAccount(*this);
    record->type = FindOutTypeOfLost(*this, *record, stockAccount);
    if (Has(ItemKind::stock)) {
        // Its transactions are still in the books.
        record->invAccnt = stockAccount;
        ItemHistRegen(*this);
    }
    if (!Has(ItemKind::lines)) return;
    record->isGroup = GetType() == ITEM_SALES_TAX_GROUP;
    const auto lastMember = record->members.rbegin();
    const long members = lastMember == record->members.rend() ? 0 : lastMember->first + 1;
    SetSubCount(static_cast<short>(
        GetType() == ITEM_ASSEMBLY ? record->components.GetLastValidCompCount() : members));
}
