// A transaction that is made from a template has the dates, the rate and the number of the day on
// which it was memorized. Here it gets those of the day on which it is entered.
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/small/el_cterm.h"
#include "lists/small/el_style.h"
#include "platform/entryline/transaction.h"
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
    const DateType32 before = master.GetDate();
    buffer->flags &= ~TEditTag::permitted;
    master.SetDate(date);
    // No bank statement has shown any line of it yet.
    for (TargType& line : trans.lines) {
        line.SetCleared(notCleared);
        line.SetReconcileDate(NullDate);
    }
    ApplyRateOf(date, trans);
    buffer->ofDay = RenewAmounts(trans);
    CompleteFormTemplate(trans);
    CompleteAddress(trans);

    TargType& first = trans.GetFirstTarg();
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
