// The item's side of a save: the locks that it takes beside its own, the form in which a record of
// its type is stored, and what has to be written with it. All that is written here lies in the
// save's transaction, and takes the save along when it fails.
//
// Locks are taken in this order, and given back also when one is refused: the components of an
// assembly; the assemblies whose cost follows the item's; the accounts that its stock is posted to,
// the item itself, its sites.
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_adjustments.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/items/el_citem_pending.h"
#include "lists/items/el_citem_validation.h"
#include "lists/items/el_item.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "lists/names/el_cname.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/item_history.h"
#include "platform/hostframe/closed_books.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;
using namespace ItemAmounts;

namespace {

bool HasAssemblyAmongComponents(const CItem& item) {
    for (short line = 0; item.IsNotNew() && line < item.GetComponentCount(); ++line) {
        if (item.GetComponentItem(line).GetType() == ITEM_ASSEMBLY) return true;
    }
    return false;
}

// What was typed into the record gives way to the sums of the lines, and so do the figures of an
// item that wasn't kept in stock, or was in another account.
bool MayDifferFromItsLines(const CItem& item, const CItem* before) {
    if (!before) return item.GetQtyOnHand().IsNonZero() || item.GetValOnHand().IsNonZero();
    return !before->Has(ItemKind::stock) || !(before->GetInvAccnt() == item.GetInvAccnt()) ||
           before->GetQtyOnHand() != item.GetQtyOnHand() ||
           before->GetValOnHand() != item.GetValOnHand() ||
           before->GetAvgCost() != item.GetAvgCost();
}

bool Differs(const BalType& a, const BalType& b) { return BalPickyCompare(a, b) != 0; }

}  // namespace

const CItem* CItem::GetStoredItem() const {
    const CAbstractEdListElement* stored = GetStoredData();
    return stored && stored->IsNotNew() ? static_cast<const CItem*>(stored) : nullptr;
}

// An element that is saved a second time is compared with what the first save has stored.
void CItem::RenewOldEditData() {
    CAbstractEdListElement* before = GetWritableOldEditData();
    if (!before || IsNew() || IsBeingSaved()) return;
    if (*before == *this && !before->IsRefDataOutOfDate(0)) return;
    const CItem stored(GetRecNum(), featureFreshCopy);
    if (stored.ReadFromDisk()) before->CopyFromNLeaveLocks(stored);
}

// -- Locks

bool CItem::ChangeAffectsChildren() {
    return TreeElement::ChangeAffectsChildren() || HasAssemblyAmongComponents(*this);
}

bool CItem::AcquireWriteLock4Children(LockReturnInfoType* info) {
    if (!TreeElement::AcquireWriteLock4Children(info)) return false;
    return !HasAssemblyAmongComponents(*this) || AcquireWriteLock4Components(info, false, nullptr);
}

void CItem::ReleaseWriteLock4Children() {
    TreeElement::ReleaseWriteLock4Children();
    ReleaseWriteLock4Components();
}

bool CItem::AcquireAdditionalWriteLocks(LockReturnInfoType* info) {
    // An item that is no longer bought is about to lose its cost.
    const CItem* before = GetStoredItem();
    const bool changesCost = before && (before->GetUnitCost() != GetUnitCost() ||
                                        FindEntered(&CItem::GetCosts, m_edit.costs) == onlyGross ||
                                        before->GetType() != GetType() ||
                                        before->GetIsPassedThru() != GetIsPassedThru());
    m_edit.isInSave = !changesCost || AcquireWriteLockForUnitCostChange(info);
    return m_edit.isInSave;
}

void CItem::ReleaseAdditionalWriteLocks() {
    if (std::exchange(m_edit.isInSave, false)) SettleMarkup();
    TreeElement::ReleaseAdditionalWriteLocks();
    ReleaseWriteLocksForUnitCostChange();
    ForgetSavedQtyDiscounts();
}

// No file has a record for the end of a group.
bool CItem::AcquireInternalLock(LockReturnInfoType* info) {
    return IsGroupEnd() || IsEmptyItem() || TreeElement::AcquireInternalLock(info);
}

// Whether an item that was there before is kept in stock anew, or in the other way.
bool CItem::EntersStock(const CItemEditStateType* state) const {
    const CItem* before = IsNew() ? nullptr : GetStoredItem();
    return Has(ItemKind::stock) &&
           ((state && state->inventoryChanged) || (before && !before->Has(ItemKind::stock)));
}

bool CItem::NeedInternalLocks4ElementWritten(void* editState) {
    const auto* state = static_cast<const CItemEditStateType*>(editState);
    const bool hasOpeningStock =
        Has(ItemKind::stock) && IsNew() && state && state->qtyOnHand.IsNonZero();
    return hasOpeningStock || EntersStock(state) || Preferences().GetMultiSite();
}

bool CItem::AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) {
    const auto lockAccount = [&](const CAccnt& account) {
        // The write refuses one that is gone, and says which.
        if (account.IsNotValid() || account.IsGone()) return true;
        const auto own = std::make_shared<CAccnt>(account.GetRecNum(), featurePlain);
        if (!own->AcquireInternalLock(info)) return false;
        m_edit.lockedAccounts.push_back(own);
        return true;
    };
    const auto lockOpeningBalances = [&] {
        return lockAccount(CAccnt(SPECIAL_OPENING_BALANCES, specialCreate, false, featurePlain));
    };
    const bool isGranted = (!Has(ItemKind::stock) || lockOpeningBalances()) &&
                           lockAccount(GetInvAccnt()) && lockAccount(GetCogsAccnt()) &&
                           (m_edit.holdsLockForWrite = AcquireInternalLock(info)) &&
                           (!Preferences().GetMultiSite() || LockItemSiteRows(info));
    if (!isGranted) ReleaseInternalLocks4ElementWritten();
    return isGranted;
}

void CItem::ReleaseInternalLocks4ElementWritten() {
    for (const auto& account : m_edit.lockedAccounts) account->ReleaseInternalLock();
    m_edit.lockedAccounts.clear();
    ReleaseItemSiteRows();
    if (std::exchange(m_edit.holdsLockForWrite, false)) ReleaseInternalLock();
}

void CItem::ReleaseWriteLock() {
    TreeElement::ReleaseWriteLock();
    if (IsWriteLocked()) return;
    if (std::exchange(m_edit.holdsLockForType, false)) ReleaseInternalLock();
    // After a refused save they wait with the other changes for the next one.
    if (!IsDirty()) DropItemSiteRows();
}

// -- The record

// Changes only what isn't as it should be, so that a second call leaves nothing to be written.
void CItem::TidyForType(const CItemEditStateType* state) {
    if (!Has(ItemKind::lines) && ReadFromDisk()) {
        if (GetSubCount() != 0) SetSubCount(0);
        if (!Loaded()->members.empty()) Edit([](ItemType& record) { record.members.clear(); });
    }
    if (!Has(ItemKind::taxCode) && (GetSalesTaxCode().IsValid() || GetPurchTaxCode().IsValid())) {
        Write(PLACE_OF(salesTaxCode), 0);
        Write(PLACE_OF(purchTaxCode), 0);
    }
    if (GetIsAmountInclTax() && !Has(ItemKind::markup)) SetIsAmountInclTax(false);
    // A discount is taken off, also if its rate was entered before its type.
    const CItem* before = GetStoredItem();
    if (GetType() == ITEM_DISCOUNT && (!before || before->GetType() != ITEM_DISCOUNT) &&
        GetSalesPrice() > BalType()) {
        SetNetAndGrossSalesPrice(BalNegate(GetSalesPrice()));
    }
    if (IsNew() && Has(ItemKind::stock) && (state || GetQtyOnHand().IsNonZero())) {
        const CItemEditStateType* pEditState = state;
        if (!Util::Ops::Verify(pEditState, "pEditState != 0")) return;
        // The opening stock comes back with its transaction.
        InternalSetQtyOnHand(zeroQuantity);
        InternalSetValOnHand(BalType());
    }
    if (GetType() == ITEM_PAYMENT) {
        int account = GetPostAccnt().GetRecNum();
        if (GetDepositType() != DEPOSIT_TO_ACCOUNT) {
            account = CAccnt(SPECIAL_UNDEPOSITED, specialCreate, false, featurePlain).GetRecNum();
        } else {
            account = state ? state->depositAccnt.GetRecNum() : FindReceiverOfDeposits();
        }
        if (account != GetPostAccnt().GetRecNum()) Write(PLACE_OF(postAccnt), account);
    }
    if (GetType() == ITEM_SALES_TAX && SeedbankCachedValues::UsingExtendedTaxModel() &&
        GetSalesTaxReturnLine() != 0 && !RequireSalesTaxLines()) {
        Write(placeOfSalesTaxReturnLine, 0);
    }
    if (GetType() == ITEM_SALES_TAX_GROUP) TidyTaxGroup();
    TidyUnusedSides();
}

int CItem::FindReceiverOfDeposits() const {
    const CAccnt& chosen = GetPostAccnt();
    return chosen.IsValid() && !chosen.IsSpecial(SPECIAL_UNDEPOSITED)
               ? chosen.GetRecNum()
               : Preferences().GetDefaultDepositAccnt().GetRecNum();
}

// Its members move up over the empty lines.
void CItem::TidyTaxGroup() {
    if (!Read(PLACE_OF(isGroup))) SetIsGroup(true);
    short count = 0;
    for (short line = 0; line < GetSubCount(); ++line) {
        const int member = GetSubItem(line).GetRecNum();
        if (member == 0) continue;
        if (line != count) SetSubItem(count, CItem(member, featurePlain));
        ++count;
    }
    if (count != GetSubCount()) {
        SetSubCount(count);
        DropLinesBehindLast();
    }
    if (count > 0 && Differs(GetGroupQty(0), noQuantity)) SetGroupQty(0, noQuantity);
    if (Differs(SumTaxRates(), GetSalesPrice())) RecalcGroupTaxRate();
}

// What only a fixed asset has, and what only an item has that is bought too.
void CItem::TidyUnusedSides() {
    const auto emptyTexts = [&](const auto&... places) {
        ((*Read(places) ? Write(places, "") : Result::ok), ...);
    };
    const auto empty = [&](const auto& place, const auto& nothing) {
        const auto value = Read(place);
        if constexpr (std::is_same_v<decltype(value), const BalType>) {
            if (Differs(value, nothing)) Write(place, nothing);
        } else {
            if (value != nothing) Write(place, nothing);
        }
    };
    const bool isAsset = GetType() == ITEM_FIXED_ASSET;
    if (!IsValidManPartNumType()) emptyTexts(PLACE_OF(manPartNum));
    if (HasBecomeUnpriced()) empty(PLACE_OF(unitSet), 0);
    if (!isAsset) {
        emptyTexts(placeOfPONum, placeOfSerialNum, placeOfLocation, placeOfVendorMfg,
                   placeOfAssetDescription, placeOfAssetNum);
        for (const auto& amount :
             {placeOfSaleExpense, placeOfCostBasis, placeOfAccDepr, placeOfUnrecBasis}) {
            empty(amount, BalType());
        }
        for (const auto& date : {placeOfSaleDate, placeOfPurchaseDate, placeOfWarrantyExp}) {
            empty(date, NullDate);
        }
    }
    if (!GetIsPassedThru() && GetType() != ITEM_INVENTORY) {
        if (!isAsset) emptyTexts(placeOfPurchaseDesc);
        if (!isAsset && !Has(ItemKind::stock) &&
            (Differs(GetProperUnitCost(), BalType()) || GetUnitCost().IsNonZero())) {
            SetProperUnitCost(BalType());
        }
        if (!Has(ItemKind::stock)) empty(PLACE_OF(cogsAccnt), 0);
        empty(PLACE_OF(prefVendor), 0);
    }
    if (!Has(ItemKind::stock)) empty(placeOfAvgCost, zeroQuantity);
}

// -- What is written with it

bool CItem::WriteAdditionalElementData(bool isNew, void*) {
    const NotepadDataType& notes = Pending().notes;
    if (isNew && !notes.bytes.empty() && !Succeeded(NotepadWrite(notes, *this))) return false;
    return WriteQtyDiscounts(isNew) && Succeeded(WriteBarcode(isNew)) && WriteCostFollowers();
}

void CItem::WriteExtraData() { WriteAssemblyData(); }

void CItem::ElementWritten(bool isNew, void* editState) {
    auto* state = static_cast<CItemEditStateType*>(editState);
    if (Has(ItemKind::stock)) {
        const ClosedBooksAgreement asked;
        const CItem* before = isNew ? nullptr : GetStoredItem();
        const bool wasStock = before && before->Has(ItemKind::stock);
        const bool entersStock = EntersStock(state);
        if (entersStock && !wasStock) {
            ItemHistDisable();
            InvItemChangeAccnt(GetInvAccnt());
            AddZeroAdjustment();
            ItemHistEnable();
        }
        SaveItemSiteRows();
        if (MayDifferFromItsLines(*this, before)) ItemHistRegen(*this);
        // What is on hand today isn't an opening stock: it would be counted twice.
        const bool keepsStock =
            entersStock && wasStock &&
            (before->GetType() != GetType() || state->qtyOnHand == before->GetQtyOnHand());
        if (isNew || (entersStock && !keepsStock)) ItemNewBal(state);
        if (entersStock && !wasStock) {
            FailSaveUnless(PostCostsOfSales(*this, GetOpeningQtyDate(), endOfHistory));
        }
    }
    if (!state) return;
    state->finished = false;
    state->knownQuantity = state->qtyOnHand;
}

void CItem::FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) {
    auto* state = static_cast<CItemEditStateType*>(editState);
    if (form && EdListIsEditForm(form)) {
        state = static_cast<CItemEditStateType*>(
            static_cast<EdListEditData*>(FormWinGetRefCon(form))->editState);
    }
    if (form && state) state->finished = true;
    TreeElement::FinishSeparateEdit(form, isNew, state);
    const CItem* before = isNew ? nullptr : GetStoredItem();
    // Prices under levels were made for a price of the other kind, and asked about.
    if (before && !EdListIsRestored(*this) &&
        GetSalesPrice().IsPercentage() != before->GetSalesPrice().IsPercentage()) {
        if (Preferences().GetPriceLevelActive()) ClearPriceLevelPrices();
        ClearBillingRateLevelRates();
    }
    TidyForType(state);
    if (form && GetShowItemMarkupFields()) SetMarkupLbl(form);
    FailSaveUnless(KeepPreferences());
    if (before) FailSaveUnless(CarryIntoTransactions(*before, state));
    if (before) FailSaveUnless(MTransFollowItem(*before, *this));
}

// The next item for stock is offered this one's account; finance charges are those of their item.
Util::Status CItem::KeepPreferences() {
    if (Has(ItemKind::stock) &&
        Preferences().GetInventoryAssetAccnt().GetRecNum() != GetInvAccnt().GetRecNum()) {
        return PrefsChange(
            [&](PrefsTag& changed) { changed.SetInventoryAssetAccnt(GetInvAccnt()); });
    }
    if (!Has(ItemKind::plain) || GetSpecial() != SPECIAL_ITEM_FINANCE_CHARGE) return {};
    return PrefsChange([&](PrefsTag& changed) {
        changed.SetFinChrgRate(GetProperSalesPrice());
        changed.SetFinChrgAccnt(GetPostAccnt());
    });
}

// The purchase of a fixed asset stays with it when its change is taken back.
bool CItem::FollowsWithoutState() const {
    return GetType() == ITEM_FIXED_ASSET && EdListIsRestored(*this);
}

Util::Status CItem::CarryIntoTransactions(const CItem& before, const CItemEditStateType* state) {
    if (GetType() == ITEM_SALES_TAX && GetTaxAgency().IsValid() &&
        !(GetTaxAgency() == before.GetTaxAgency())) {
        const Util::Status status = ItemReplaceVendor(*this, GetTaxAgency(), before.GetTaxAgency(),
                                                      !state || !state->replaceTaxAgency);
        if (status.Failed()) return status;
    }
    std::vector<ItemAccntChange> changes;
    // Lines keep an account that the item no longer has: they can't be without one.
    const auto replace = [&](ItemAccntChangedTag change, const CAccnt& old, const CAccnt& now,
                             bool inTransactions, bool wasAsked) {
        if (!(now == old) && now.IsValid())
            changes.push_back({change, now, old, !inTransactions, wasAsked});
    };
    replace(itemAssetChanged, before.GetInvAccnt(), GetInvAccnt(), true, false);
    if (GetType() != ITEM_PAYMENT) {
        const bool follows = state ? state->replacePostAccnt : FollowsWithoutState();
        const bool hasTwoSides = Has(ItemKind::stock) || GetIsPassedThru();
        replace(hasTwoSides ? itemIncomeChanged : itemOnlyAccntChanged, before.GetPostAccnt(),
                GetPostAccnt(), follows, GetType() != ITEM_FIXED_ASSET);
    }
    if (!(GetCogsAccnt() == before.GetCogsAccnt()) && InUse(false)) {
        // What is kept in stock is bought into its asset account, also in memorized transactions.
        if (Has(ItemKind::stock)) {
            replace(itemCostChanged, before.GetCogsAccnt(), GetCogsAccnt(), true, false);
        } else {
            replace(itemAssetChanged, GetCostAccnt(before), GetCogsAccnt(),
                    state && state->replaceCogsAccnt, true);
        }
    }
    return ItemReplaceAccnts(*this, changes);
}

bool CItem::WasEditChangeMajor(void*) {
    const auto* before = static_cast<const CItem*>(GetOldEditData());
    return before &&
           !(before->GetInvAccnt() == GetInvAccnt() && before->GetCogsAccnt() == GetCogsAccnt());
}
