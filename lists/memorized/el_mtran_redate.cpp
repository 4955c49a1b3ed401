// A transaction that is made from a template has the dates, the rate and the number of the day on
// which it was memorized. Here it gets those of the day on which it is entered, and a sale also the
// costs and the sales taxes.
#include <algorithm>
#include <map>

#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/items/el_citem.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/pricing/level_prices.h"
#include "lists/small/el_cterm.h"
#include "lists/small/el_style.h"
#include "platform/basekit/bal_math.h"
#include "platform/entryline/transaction.h"
#include "platform/entrymill/item_history.h"
#include "platform/toolbench/dates.h"

namespace {

// By the transaction's terms, if it has any.
DateType32 GetDueDate(const MasterType& master, DateType32 withoutTerms) {
    DateType32 due = withoutTerms;
    const CTerm terms(master.GetTerms().GetRecNum(), featurePlain);
    if (terms.IsValid()) terms.CalculateDueDate(&due, master.GetDate());
    return due;
}

// The dates keep their distance from the transaction's own.
void MoveDates(TransTag& trans, DateType32 before) {
    MasterType& master = trans.master;
    const auto moved = [&](DateType32 date) {
        const long distance = before.IsSet() ? Date2JDate(date) - Date2JDate(before) : 0;
        return date.IsSet() ? DateAdd(master.GetDate(), distance) : date;
    };
    master.SetDueDate(GetDueDate(master, moved(master.GetDueDate())));
    master.SetShipDate(moved(master.GetShipDate()));
    for (TargType& line : trans.lines) {
        if (&line != &trans.GetFirstTarg()) line.SetServiceDate(moved(line.GetServiceDate()));
    }
}

// What so many pieces cost on that day. Without any on hand, what one has cost last is still of
// use.
BalType GetCost(const CItem& item, const BalType& quantity, DateType32 date) {
    ItemHistEntryType stock;
    ItemHistRead(item, date, stock).LogFailure();
    return stock.onHand > BalType() ? BalScale(stock.value, quantity, stock.onHand)
                                    : Qnty2Bal(BalMultiply(item.GetAvgCost(), quantity));
}

// What is sold from the stock has two more lines behind it, without price or quantity, which cancel
// each other out: what the stock loses, and what that costs.
void ApplyCostsOf(DateType32 date, TransTag& sale) {
    const auto isSold = [](const TargType& line) {
        return line.GetUnitPrice().IsNonZero() || line.GetQuantityHeuristic().IsNonZero();
    };
    std::map<int, BalType> sold;  // of each item, since the last such pair of lines
    for (std::size_t at = 1; at < sale.lines.size(); ++at) {
        TargType& line = sale.lines[at];
        const CItem item(line.GetItem().GetRecNum(), featurePlain);
        if (item.IsNotValid() || !item.IsInventoryOrAssembly()) continue;
        if (isSold(line)) {
            BalAddPtr(&sold[item.GetRecNum()], line.GetQuantityHeuristic());
            continue;
        }
        if (at + 1 == sale.lines.size() || !sold.contains(item.GetRecNum())) continue;
        TargType& other = sale.lines[at + 1];
        if (!(other.GetItem() == line.GetItem()) || isSold(other) ||
            other.GetForeignAmount() != BalNegate(line.GetForeignAmount())) {
            continue;
        }
        // Negative for what goes out, as the quantity.
        const BalType cost = LevelPrices::InForeignCurrency(
            GetCost(item, sold[item.GetRecNum()], date), sale.master.GetExchangeRate());
        const bool isStock = line.GetAccnt() == item.GetInvAccnt();
        line.SetForeignAmount(isStock ? cost : BalNegate(cost));
        other.SetForeignAmount(BalNegate(line.GetForeignAmount()));
        sold.erase(item.GetRecNum());
        ++at;
    }
}

// Those that the taxes have now.
void ApplyTaxRates(TransTag& sale) {
    for (TargType& line : sale.lines) {
        const CItem item(line.GetItem().GetRecNum(), featurePlain);
        if (item.IsValid() && line.GetUnitPrice().IsPercentage() &&
            DoItemTypesMatch(item.GetType(), OvEnumerations::ITEM_ANY_SALES_TAX)) {
            line.SetUnitPrice(item.GetSalesPrice());
        }
    }
}

// Prices stay as they were memorized.
void RenewSale(DateType32 date, TransTag& trans) {
    // One that has lost a line is refused when it is recorded.
    if (trans.Balance().Failed()) return;
    ApplyCostsOf(date, trans);
    ApplyTaxRates(trans);
    std::unique_ptr<CTransaction> sale;
    CTransaction::Create(trans, nullptr, sale);
    sale->Recalculate();
    std::ranges::move(sale->GetWhole().lines, trans.lines.begin());
    // The amounts in the home currency follow.
    trans.Balance().LogFailure();
}

}  // namespace

void CompleteFormTemplate(TransTag& trans) {
    if (!TEditViewIsInvoiceLike(trans.GetViewType()) || trans.master.GetCustomStyle().IsValid())
        return;
    CCustomStyle usual(featurePlain);
    trans.master.SetCustomStyle(
        ELStyleGetDefaultForView(&usual, trans.GetViewType(), styleFollowsPreferences));
}

void CompleteAddress(TransTag& trans) {
    TargType& first = trans.GetFirstTarg();
    if (first.GetAddress()[0].empty()) first.SetAddress(trans.master.GetAddress());
}

void ApplyRateOf(DateType32 date, TransTag& trans) {
    const ElementRef currency = trans.master.GetCurrency();
    if (!currency.IsValid()) return;
    const float rate = FindExchangeRate(CCurrency(currency.GetRecNum(), featurePlain), date);
    // It keeps the one with which it was memorized.
    if (rate == 0) return;
    trans.master.SetExchangeRate(rate);
    for (TargType& line : trans.lines) {
        if (!line.GetIsGainLoss())
            line.SetAmount(CCurrencyHelper::GetForeignToHomeAmount(line.GetForeignAmount(), rate));
    }
}

void MTransReDateTEdit(TEditTag* buffer, DateType32 date) {
    TransTag& trans = buffer->trans;
    MasterType& master = trans.master;
    TargType& first = trans.GetFirstTarg();
    const DateType32 before = master.GetDate();
    buffer->flags &= ~TEditTag::permitted;
    master.SetDate(date);
    // No bank statement has shown any line of it yet.
    for (TargType& line : trans.lines) {
        line.SetCleared(notCleared);
        line.SetReconcileDate(NullDate);
    }
    ApplyRateOf(date, trans);
    if (salesViews.Test(trans.GetViewType())) RenewSale(date, trans);
    CompleteFormTemplate(trans);
    CompleteAddress(trans);

    switch (trans.GetViewType()) {
        case TVIEW_CHECK:
        case TVIEW_BILLPMTCHECK:
        case TVIEW_SALESTAXPAYMENT:
        case TVIEW_LIABILITYCHECK:
        case TVIEW_LIABILITYPAYMENT:
            // It gets its number when it is printed.
            if (first.GetToBePrinted()) return;
            return MaybeGetNextDoc(buffer);
        case TVIEW_PURCHORD:
            for (TargType& line : trans.lines) {
                if (&line != &first) line.SetManuallyClosed(false);
            }
            [[fallthrough]];
        case TVIEW_INVOICE:
        case TVIEW_SALESRECEIPT:
        case TVIEW_CREDITMEMO:
            MoveDates(trans, before);
            return MaybeGetNextDoc(buffer);
        case TVIEW_GENERALJOURNAL:
        case TVIEW_INVENTORYADJUST:
        case TVIEW_ESTIMATE:
        case TVIEW_BUILDASSEMBLY:
            first.SetToBePrinted(false);
            return MaybeGetNextDoc(buffer);
        case TVIEW_SALESORDER:
            master.SetShipDate(date);
            return MaybeGetNextDoc(buffer);
        case TVIEW_BILL:
            MoveDates(trans, before);
            break;
        case TVIEW_STATEMENT:
            first.SetBilledDate(date);
            master.SetDueDate(GetDueDate(master, date));
            break;
        default:
            break;
    }
    first.SetToBePrinted(false);
    master.SetNumber("");
}
