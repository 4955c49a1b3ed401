// Sales taxes: whom they are owed to, where they are reported, and the rates of their groups.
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

}  // namespace

// -- Codes, agency and return

ResultCode CItem::SetSalesTaxCode(const CSalesTaxCode& code, CBFunctor0 sender) {
    // The function handed over lets WriteSalesTaxCode have the sales prices worked out again, as
    // they can depend on the code. SetPurchTaxCode does likewise for the costs.
    return WriteSalesTaxCode(code, sender, [&] { RecalcSalesPrices(); });
}

ResultCode CItem::SetPurchTaxCode(const CSalesTaxCode& code, CBFunctor0 sender) {
    return WritePurchTaxCode(code, sender, [&] { RecalcUnitCosts(); });
}

// The agency must have been written itself before an item can refer to it. The limits on a change
// apply only to an item that isn't new, and only if the agency differs from the stored one too:
// going back to the stored agency during an edit is allowed. If the stored data can't be had, it
// counts as a change.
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

// An agency without a valid currency passes, as does one in the home currency.
ResultCode CheckCurrencyOfAgency(const CName& agency) {
    const CCurrency& currency = agency.GetCurrency();
    return currency.IsValid() && !currency.IsHomeCurrency() ? ItemResult::taxAgencyInOtherCurrency
                                                            : Result::ok;
}

ResultCode CItem::CheckSalesTaxReturnLine(short number) {
    // Zero stands for no line chosen, which is acceptable here whether or not RequireSalesTaxLines
    // asks for one.
    if (number == 0) return Result::ok;
    const SalesTaxReturnLine* line = SalesTaxReturnCollection::GetInstance().FindLine(number);
    if (!line) return ItemResult::unknownReturnLine;
    return line->isSelectable ? Result::ok : ItemResult::returnLineNotSelectable;
}

// A line is required only if the agency has a return form, tracks the tax on the item's side,
// purchases or sales, and has a sales tax account for that side. An item used on purchases is
// judged by the purchase settings alone.
unsigned char CItem::RequireSalesTaxLines() const {
    const CName& agency = GetTaxAgency();
    if (agency.IsNotValid() || agency.GetTaxReturnForm() == 0) return false;
    const bool isPaid = GetIsUsedOnPurchTrans();
    const CAccnt& account =
        isPaid ? agency.GetTaxOnPurchasesAccount() : agency.GetTaxOnSalesAccount();
    return (isPaid ? agency.GetTrackTaxOnPurchases() : agency.GetTrackTaxOnSales()) &&
           account.IsValid() && account.IsSalesTaxAccount();
}

// Besides filling the list, this may change the item: when a line is required and none is chosen,
// the first selectable one is set. When none is required, an empty entry with the id 0 lets the
// user leave it out. An item with a line already gets neither.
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

// Moves the customers that have this tax item over to the replacement, in one transaction. The
// first failure prevents the commit. Items that aren't sales taxes succeed at once without any
// change.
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
        // GetNaming finds names that refer to the item, so each is checked for having it as its
        // tax item. After a failure the loop still runs on, but only to advance the progress
        // display.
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

BalType CItem::GetTaxRateFromTaxGroupSubItem(short index) const {
    // An empty line counts as zero, so it doesn't disturb the sum. A tax on tax looks only at the
    // line directly before it, and at that line's own rate, not at one already raised by an
    // earlier line. If that line is empty or there is none, the plain rate applies. The order of
    // the members therefore matters.
    const CItem& tax = GetSubItem(index);
    if (tax.IsNotValid()) return ItemAmounts::zeroPercent;
    const BalType rate = tax.GetSalesPrice();
    if (index == 0 || !tax.GetTaxAgency().GetIsTaxOnTax()) return rate;
    const CItem& earlier = GetSubItem(index - 1);
    return earlier.IsNotValid()
               ? rate
               : SalesTaxCalc::GetInstance().GetTaxOnTaxRate(earlier.GetSalesPrice(), rate);
}

// With plain rates of 5 and 3 percent and an empty line between them, the sum is 8 percent.
BalType CItem::SumTaxRates() const {
    BalType sum = ItemAmounts::zeroPercent;
    for (short line = 0; line < GetSubCount(); ++line) {
        BalAddPtr(&sum, GetTaxRateFromTaxGroupSubItem(line));
    }
    return sum;
}

// A group keeps its total rate where a single tax keeps its own, in the sales price. Call it after
// the members, their order or their rates change, as the stored sum doesn't follow by itself.
void CItem::RecalcGroupTaxRate() { SetSalesPriceNoValidate(SumTaxRates()); }
