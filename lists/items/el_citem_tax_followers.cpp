// What follows from sales taxes: the rates of the groups that contain them, and the amounts with
// and without tax of the items whose codes lead to them.
//
// Whatever changes a tax, a code or an agency, or merges two, ends in a written element. It is
// heard of here, inside its transaction, and what isn't right any more is written anew. That is
// announced in its turn: a tax leads to its groups, a group to its codes, a code to its items.
// Which account a tax is posted to follows from the preferences.
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_pending.h"
#include "lists/items/item_roles.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/choicebook/approval.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/notifications.h"

using namespace OvEnumerations;

namespace {

class TaxFollower final : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        const bool isChange = change->m_kind == elementChanged || change->m_kind == elementMerged;
        // Nothing follows from a new element yet, and another program has written its own.
        if (!isChange || change->m_isForeign || change->m_isNew || !change->m_element ||
            !GetItemListPtr()->GetCache()) {
            return;
        }
        FailSaveUnless(
            CItem::FollowTaxesOf(change->m_survivor ? *change->m_survivor : *change->m_element));
    }
} taxFollower;

template <class Change>
Util::Status ChangeUnderLock(const std::vector<int>& items, Change change) {
    for (const int recNum : items) {
        CItem item(recNum, featurePlain);
        const ElementWriteLock lock(item);
        if (!lock) return ExplainRefusedLock();
        if (!change(item)) return LastWriteFailure();
    }
    return {};
}

// Under the extended tax model a tax is posted to an account of its agency.
class TaxAccounts final : Approve<ApprovePrefsChange> {
    void OnApprove(Util::Status& status, const ApprovePrefsChange* change) override {
        if (change->before.GetExtendedTaxModel() == change->after.GetExtendedTaxModel() ||
            !GetItemListPtr()->GetCache()) {
            return;
        }
        std::vector<int> taxes;
        AnyElement<CItem>(ITEM_SALES_TAX + 1, [&](const CItem& tax) {
            taxes.push_back(tax.GetRecNum());
            return false;
        });
        status = ChangeUnderLock(taxes, [](CItem& tax) {
            // Its account is among what it gets by itself.
            return !Result::Failed(tax.SetDataBeforeValidate()) &&
                   (!tax.IsDirty() || tax.WriteToDisk());
        });
    }
} taxAccounts;

}  // namespace

Util::Status CItem::FollowTaxesOf(const CAbstractEdListElement& changed) {
    switch (changed.GetEdListType()) {
        case EL_NAME:
            // An agency says whether its taxes are charged on top of others.
            return ItemRoles::IsTaxAgency(static_cast<const CName&>(changed)) ? RewriteTaxGroups()
                                                                              : Util::Status();
        case EL_ITEM: {
            const auto& tax = static_cast<const CItem&>(changed);
            if (!DoItemTypesMatch(tax.GetType(), ITEM_ANY_SALES_TAX)) return {};
            const Util::Status status = RewriteTaxGroups();
            return status.Succeeded() ? RewriteAmountsTaxedBy(tax) : status;
        }
        case EL_SALES_TAX_CODE:
            return RewriteAmountsWith(static_cast<const CSalesTaxCode&>(changed));
        default:
            return {};
    }
}

Util::Status CItem::RewriteTaxGroups() {
    std::vector<int> wrong;
    for (const int recNum : ItemRoles::GetTaxGroups()) {
        const CItem group(recNum, featurePlain);
        if (group.SumTaxRates() != group.GetSalesPrice()) wrong.push_back(recNum);
    }
    return ChangeUnderLock(wrong, [](CItem& group) {
        group.RecalcGroupTaxRate();
        return group.WriteToDisk();
    });
}

Util::Status CItem::RewriteAmountsTaxedBy(const CItem& tax) {
    std::vector<int> codes;
    Util::Status status = GetNaming(*GetSalesTaxCodeListPtr(), tax, codes);
    for (const int recNum : codes) {
        if (status.Succeeded()) status = RewriteAmountsWith(CSalesTaxCode(recNum, featurePlain));
    }
    return status;
}

Util::Status CItem::RewriteAmountsWith(const CSalesTaxCode& code) {
    std::vector<int> items;
    const Util::Status status = GetNaming(*GetItemListPtr(), code, items);
    std::erase_if(items,
                  [](int recNum) { return CItem(recNum, featurePlain).HasAmountsOfItsTaxes(); });
    return status.Failed() ? status : ChangeUnderLock(items, [](CItem& item) {
        const BalType cost = item.GetUnitCost();
        item.RecalcSalesPrices();
        item.RecalcUnitCosts();
        if (item.GetShowItemMarkupFields()) item.UpdateMarkup();
        return item.WriteToDisk() &&
               (item.GetUnitCost() == cost || item.WriteCostFollowersUnderLock());
    });
}
