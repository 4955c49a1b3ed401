// A transaction that is made from a template has the dates, the rate and the number of the day on
// which it was memorized. Here it gets those of the day on which it is entered, with what goods
// cost by then, and a sale also the sales taxes.
#include <algorithm>
#include <set>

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

BalType Sum(const std::vector<TargType*>& lines) {
    BalType sum;
    for (const TargType* line : lines) BalAddPtr(&sum, line->GetForeignAmount());
    return sum;
}

// Each line keeps its share. The last one takes the cents that the others leave over.
void ShareOut(const BalType& total, const std::vector<TargType*>& lines) {
    const BalType before = Sum(lines);
    BalType left = total;
    for (TargType* line : lines) {
        BalType share = left;
        if (line != lines.back()) {
            share = before.IsZero() ? before : BalScale(total, line->GetForeignAmount(), before);
        }
        line->SetForeignAmount(share);
        left = BalSubtract(left, share);
    }
}

// For each item, the lines on its inventory account come to what its pieces cost on that day. The
// difference goes to the item's costs in a sale, to the assembly in a build, and to the header in
// an adjustment, unless somebody has typed the values of that. No line depends on where it stands.
void ApplyCostsOf(DateType32 date, TransTag& trans) {
    if (trans.master.GetAdjustsValue()) return;
    const TViewType view = trans.GetViewType();
    // What a sale takes from the stock, and what that costs, has neither price nor quantity.
    const auto isSold = [&](const TargType& line) {
        return salesViews.Test(view) &&
               (line.GetUnitPrice().IsNonZero() || line.GetQuantityHeuristic().IsNonZero());
    };
    const auto takesDifference = [&](const TargType& line, const CItem& item) {
        if (view == TVIEW_INVENTORYADJUST) return &line == &trans.GetFirstTarg();
        if (view == TVIEW_BUILDASSEMBLY) return line.GetQuantity() > BalType();
        return line.GetItem() == item && !(line.GetAccnt() == item.GetInvAccnt()) && !isSold(line);
    };
    std::set<int> items;
    for (const TargType& line : trans.lines) items.insert(line.GetItem().GetRecNum());
    for (const int recNum : items) {
        const CItem item(recNum, featurePlain);
        if (item.IsNotValid() || !item.IsInventoryOrAssembly()) continue;
        BalType pieces;
        std::vector<TargType*> stock, others;
        for (TargType& line : trans.lines) {
            if (takesDifference(line, item)) {
                others.push_back(&line);
            } else if (line.GetItem() == item) {
                BalAddPtr(&pieces, line.GetQuantityHeuristic());
                if (line.GetAccnt() == item.GetInvAccnt() && !isSold(line)) stock.push_back(&line);
            }
        }
        if (pieces.IsZero() || stock.empty() || others.empty()) continue;
        // Negative for what goes out, as the quantity.
        const BalType cost = Qnty2Bal(LevelPrices::InForeignCurrency(
            GetCost(item, pieces, date), trans.master.GetExchangeRate()));
        const BalType both = BalAdd(Sum(stock), Sum(others));
        ShareOut(cost, stock);
        ShareOut(BalSubtract(both, cost), others);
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
void Recalculate(TransTag& trans) {
    std::unique_ptr<CTransaction> sale;
    CTransaction::Create(trans, nullptr, sale);
    sale->Recalculate();
    std::ranges::move(sale->GetWhole().lines, trans.lines.begin());
}

void RenewAmounts(DateType32 date, TransTag& trans) {
    const TViewType view = trans.GetViewType();
    const bool isSale = salesViews.Test(view);
    if (!isSale && view != TVIEW_BUILDASSEMBLY && view != TVIEW_INVENTORYADJUST) return;
    // One that has lost a line is refused when it is recorded.
    if (trans.Balance().Failed()) return;
    ApplyCostsOf(date, trans);
    if (isSale) {
        ApplyTaxRates(trans);
        Recalculate(trans);
    }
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
    RenewAmounts(date, trans);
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
