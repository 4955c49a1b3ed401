// Sales taxes: whom they are owed to, where they are reported, and what follows from their rates.
// The groups that contain a tax, and the amounts of the items that bear it, are locked before it is
// saved and written in the same transaction.
#include <set>

#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/items/el_citem_pending.h"
#include "lists/items/el_citem_validation.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/entryline/sales_tax_returns.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/pick_list.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/list_references.h"
#include "platform/toolbench/sales_tax_calc.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;
using Util::Ops::Log;

namespace {

constexpr int changingCustomers = 44;

BalType RateAfter(const CItem& earlier, const CItem& tax, const BalType& rate) {
    if (earlier.IsNotValid() || !tax.GetTaxAgency().GetIsTaxOnTax()) return rate;
    return SalesTaxCalc::GetInstance().GetTaxOnTaxRate(earlier.GetSalesPrice(), rate);
}

bool HasMember(const CItem& group, const CItem& tax) {
    if (group.GetType() != ITEM_SALES_TAX_GROUP) return false;
    for (short line = 0; line < group.GetSubCount(); ++line) {
        if (group.GetSubItem(line) == tax) return true;
    }
    return false;
}

}  // namespace

// -- Codes, agency and return

ResultCode CItem::SetSalesTaxCode(const CSalesTaxCode& code, CBFunctor0 sender) {
    return WriteSalesTaxCode(code, sender, [&] { RecalcSalesPrices(); });
}

ResultCode CItem::SetPurchTaxCode(const CSalesTaxCode& code, CBFunctor0 sender) {
    return WritePurchTaxCode(code, sender, [&] { RecalcUnitCosts(); });
}

ResultCode CItem::CheckTaxAgency(const CName& agency) {
    if (Result::Failed(MustBeWritten(agency))) return ListResult::parentIsNew;
    if (IsNotNew() && agency != GetTaxAgency()) {
        const auto* stored = static_cast<const CItem*>(GetStoredData());
        if (!stored || agency != stored->GetTaxAgency()) {
            if (ItemFeature::IsRefused(ItemFeature::changeTaxAgency)) {
                return ItemResult::taxAgencyNeedsSingleUser;
            }
            if (SeedbankCachedValues::UsingExtendedTaxModel() && UsedInTransaction()) {
                return ItemResult::taxAgencyOfUsedItem;
            }
        }
    }
    return CheckCurrencyOfAgency(agency);
}

ResultCode CheckCurrencyOfAgency(const CName& agency) {
    const CCurrency& currency = agency.GetCurrency();
    return currency.IsValid() && !currency.IsHomeCurrency() ? ItemResult::taxAgencyInOtherCurrency
                                                            : Result::ok;
}

ResultCode CItem::CheckSalesTaxReturnLine(short number) {
    if (number == 0) return Result::ok;
    const SalesTaxReturnLine* line = SalesTaxReturnCollection::GetInstance().FindLine(number);
    if (!line) return ItemResult::unknownReturnLine;
    return line->isSelectable ? Result::ok : ItemResult::returnLineNotSelectable;
}

unsigned char CItem::RequireSalesTaxLines() const {
    const CName& agency = GetTaxAgency();
    if (agency.IsNotValid() || agency.GetTaxReturnForm() == 0) return false;
    const bool isPaid = GetIsUsedOnPurchTrans();
    const CAccnt& account =
        isPaid ? agency.GetTaxOnPurchasesAccount() : agency.GetTaxOnSalesAccount();
    return (isPaid ? agency.GetTrackTaxOnPurchases() : agency.GetTrackTaxOnSales()) &&
           account.IsValid() && account.IsSalesTaxAccount();
}

ResultCode CItem::BuildSalesTaxLinePickList(std::unique_ptr<PickListTag>& list) {
    list = PickListNew();
    const short form = GetTaxAgency().GetTaxReturnForm();
    if (const auto* lines = SalesTaxReturnCollection::GetInstance().FindReturn(form)) {
        for (const SalesTaxReturnLine& line : *lines) {
            if (!line.isSelectable) continue;
            PickListAddItem(list.get(), line.number, line.GetDisplayText().c_str());
        }
    }
    if (list->entries.empty() || GetSalesTaxReturnLine() != 0) return Result::ok;
    if (RequireSalesTaxLines()) {
        SetSalesTaxReturnLine(static_cast<short>(list->entries.front().id));
    } else {
        PickListAddItem(list.get(), 0, "");
    }
    return Result::ok;
}

Util::Status CItem::UpdateCustomerSalesTax(const CItem& replacement) {
    if (!DoItemTypesMatch(GetType(), ITEM_ANY_SALES_TAX)) return {};
    DBMgr::DMTransactionHelper transaction;
    std::vector<int> names;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = GetNaming(*GetNameListPtr(), *this, names);
    DoWorking(GetOVWinInstance(), std::ssize(names), Strings::working, changingCustomers, 1);
    for (const int recNum : names) {
        Percent(1);
        CName customer(recNum, featurePlain);
        if (status.Failed() || customer.GetTaxItem() != *this) continue;
        const ElementWriteLock lock(customer);
        if (!lock) {
            status = ExplainRefusedLock();
        } else if (Result::Failed(customer.SetTaxItem(replacement)) || !customer.WriteToDisk()) {
            status = LastWriteFailure();
        }
    }
    EndWorking();
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Failed()) status.LogFailure();
    return status;
}

// -- The rate of a group

BalType CItem::GetTaxRateFromTaxGroupSubItem(short index, const BalType* rate) const {
    const CItem& tax = GetSubItem(index);
    if (tax.IsNotValid()) return ItemAmounts::zeroPercent;
    const BalType own = rate ? *rate : tax.GetSalesPrice();
    return index > 0 ? RateAfter(GetSubItem(index - 1), tax, own) : own;
}

BalType CItem::SumTaxRates(const CItem* changed) const {
    const auto member = [&](short line) -> const CItem& {
        const CItem& stored = GetSubItem(line);
        return changed && stored == *changed ? *changed : stored;
    };
    BalType sum = ItemAmounts::zeroPercent;
    for (short line = 0; line < GetSubCount(); ++line) {
        const CItem& tax = member(line);
        if (tax.IsNotValid()) continue;
        const BalType own = tax.GetSalesPrice();
        BalAddPtr(&sum, line > 0 ? RateAfter(member(line - 1), tax, own) : own);
    }
    return sum;
}

void CItem::RecalcGroupTaxRate() { SetSalesPriceNoValidate(SumTaxRates(nullptr)); }

// -- What depends on a rate

// The file is asked rather than the old-edit copy, which stays as it is when an edit is saved.
bool CItem::CalculateTaxItemDependentElementUpdateRequired() const {
    const bool hasDependents = DoItemTypesMatch(GetType(), ITEM_ANY_SALES_TAX);
    if (!hasDependents || IsNew()) return false;
    const CItem stored(GetRecNum(), featureReadOnlyDisk);
    if (!stored.HasDiskData()) {
        Log(Util::Ops::hardError,
            "Unable to create edlist object in TaxItemDependentElementUpdateRequired()");
        return true;
    }
    // The agency says whether the tax is charged on top of another.
    return GetSalesPrice() != stored.GetSalesPrice() ||
           GetTaxAgency().GetIsTaxOnTax() != stored.GetTaxAgency().GetIsTaxOnTax();
}

// Only a yes is remembered: no release follows a no, and the next save has to ask again.
bool CItem::TaxItemDependentElementUpdateRequired() const {
    bool& isDue = Pending().areDependentsDue;
    return isDue = isDue || CalculateTaxItemDependentElementUpdateRequired();
}

CItem* CItem::AllocateAndLockNewDependentItem(int recNum, LockReturnInfoType* info) {
    LockReturnInfoType unasked;
    if (!info) info = &unasked;
    LockedItem item(new CItem(recNum, featurePlain));
    if (EdListElementAcquireLockNoMsg(item.get(), lockWrite | lockInternal, item->GetAbstractType(),
                                      info)) {
        return Pending().dependents.emplace_back(std::move(item)).item.get();
    }
    if (info->status != LockReturnInfoType::inUse) {
        Log(Util::Ops::hardError, "Unexpected lock failure " + std::to_string(info->status) +
                                      " on item " + std::to_string(recNum) +
                                      " in CItem::AllocateAndLockNewDependentItem");
    }
    return nullptr;
}

unsigned char CItem::TaxItemSetUpDependentElementChangesAndAcquireLocks(LockReturnInfoType* info) {
    if (info) info->status = LockReturnInfoType::granted;
    if (GetType() == ITEM_SALES_TAX && !SetUpChangesAndAquireLocksForTaxGroups(info)) return false;
    return SetUpChangesAndAquireLocksForAllTaxableItems(info);
}

// Also a group without this tax is locked, since somebody may be adding it there.
unsigned char CItem::SetUpChangesAndAquireLocksForTaxGroups(LockReturnInfoType* info) {
    return !AnyElement<CItem>(ITEM_SALES_TAX_GROUP + 1, [&](const CItem& listed) {
        CItem* group = AllocateAndLockNewDependentItem(listed.GetRecNum(), info);
        if (group && HasMember(*group, *this)) {
            const BalType rate = group->SumTaxRates(this);
            if (rate != group->GetSalesPrice()) group->SetSalesPriceNoValidate(rate);
        }
        return !group;
    });
}

// Their amounts are calculated when the new rates are in the list.
unsigned char CItem::SetUpChangesAndAquireLocksForAllTaxableItems(LockReturnInfoType* info) {
    std::set<int> onSales, onPurchases;
    AnyElement<CSalesTaxCode>(0, [&](const CSalesTaxCode& code) {
        const auto bears = [&](const CItem& tax) { return tax == *this || HasMember(tax, *this); };
        if (bears(code.GetSalesTaxItem())) onSales.insert(code.GetRecNum());
        if (bears(code.GetPurchaseTaxItem())) onPurchases.insert(code.GetRecNum());
        return false;
    });
    // Codes keep their taxes while the extended tax model is off, and so do the amounts theirs.
    if (onSales.empty() && onPurchases.empty()) return true;
    ItemPendingWork& pending = Pending();
    pending.locksItemList = pending.locksItemList || EdListLockList(info, GetList());
    if (!pending.locksItemList) return false;
    return !AnyElement<CItem>(0, [&](const CItem& item) {
        const bool isSold = onSales.contains(item.ReadRecNum(placeOfSalesTaxCode));
        const bool isBought = onPurchases.contains(item.ReadRecNum(placeOfPurchTaxCode));
        if (!item.UsesSalesTaxCodes() || (!isSold && !isBought)) return false;
        if (!AllocateAndLockNewDependentItem(item.GetRecNum(), info)) return true;
        pending.dependents.back().onSales = isSold;
        pending.dependents.back().onPurchases = isBought;
        return false;
    });
}

unsigned char CItem::TaxItemWriteChangedDependentElements() {
    std::vector<CItem*> withNewCost;
    bool written = true;
    // The groups come first.
    for (const auto& [item, onSales, onPurchases] : Pending().dependents) {
        const BalType price = item->GetSalesPrice(), cost = item->GetUnitCost();
        if (onSales) item->RecalcSalesPrices();
        if (onPurchases) item->RecalcUnitCosts();
        if (cost != item->GetUnitCost()) withNewCost.push_back(item.get());
        if ((cost != item->GetUnitCost() || price != item->GetSalesPrice()) &&
            item->GetShowItemMarkupFields()) {
            item->UpdateMarkup();
        }
        written = written && (!item->IsDirty() || item->WriteToDisk());
    }
    for (CItem* item : withNewCost) written = written && item->WriteCostFollowersUnderLock();
    if (written) return true;
    Log(Util::Ops::hardError,
        "Unexpected failure of dependent item write in TaxItemWriteChangedDependentElements.");
    return FailSaveUnless(LastWriteFailure());
}

void CItem::TaxItemReleaseDependentElementLocksAndCleanup() {
    if (!m_own.pending) return;
    ItemPendingWork& pending = Pending();
    while (!pending.dependents.empty()) pending.dependents.pop_back();
    if (std::exchange(pending.locksItemList, false)) EdListReleaseLockList(GetList());
    pending.areDependentsDue = false;
}

void CItem::CleanupDependentItemFields() {
    if (m_own.pending && (!Pending().dependents.empty() || Pending().locksItemList)) {
        Log(Util::Ops::hardError,
            "Did not clean up dependent tax element items before calling CItem::Cleanup()");
    }
    TaxItemReleaseDependentElementLocksAndCleanup();
}
