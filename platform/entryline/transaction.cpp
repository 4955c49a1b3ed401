/*
 * Holds a transaction as a header with lines, and moves it to and from the company file. Take
 * brings in a stored whole, and Save works on the copy that GetWhole makes, which is taken back
 * only after the commit. The currency helper fills in the rate of the date until another is set,
 * and announces a new one through FollowExchangeRate. Sales join in through AddLineFor and
 * KeepWhatWasTaken, which Take calls.
 */
#include "platform/entryline/transaction.h"

#include "platform/choicebook/current_prefs.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/transaction_checks.h"
#include "platform/hostframe/closed_books.h"
#include "platform/hostframe/users.h"
#include "platform/rollbook/exchange_rates.h"
#include "platform/rollbook/row_value.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/system_time.h"

using namespace OvEnumerations;

namespace {

// Of a transaction that is in the file, inside the caller's database transaction.
Util::Status Rewrite(TransTag& whole) {
    whole.master.SetModUser(GetCurrentUserID());
    whole.master.SetModTime(GetOVSystemTime());
    // A failure from here on can leave the header and some lines written, so the caller must not
    // commit after one.
    if (const auto status = whole.master.Save(); status.Failed()) return status;
    for (TargType& line : whole.lines) {
        &line == &whole.GetFirstTarg() ? line.SetHeader(whole.master)
                                       : line.SetMaster(whole.master);
        if (const auto status = line.Save(); status.Failed()) return status;
    }
    return WriteCustomFields(whole.master.GetRecNum(), whole.customFields);
}

// A template gets its date, and is held against the stock, when it is entered.
Util::Status Check(TransTag& whole) {
    StockProblem problem;
    return whole.master.GetMemorized() ? whole.Balance() : CheckTransaction(whole, problem);
}

bool ChangesClosedBooks(const MasterType& header) {
    return !header.GetMemorized() && !nonPostingViews.Test(header.GetViewType()) &&
           AreBooksClosed(header.GetDate());
}

// What lay there before can't leave it either.
Util::Status CheckClosedBooks(const MasterType& header) {
    MasterType before;
    // The stored date counts as well as the new one: moving a transaction from a closed January to
    // an open March still asks. A new one has record number 0, and nothing is read for it.
    const bool wasThere =
        header.GetRecNum() != 0 && before.Read(header.GetRecNum()) && ChangesClosedBooks(before);
    return wasThere || ChangesClosedBooks(header) ? AskToChangeClosedBooks(false) : Util::Status();
}

// What one of the currency is worth at home on that day, or today without one; 0 as long as nobody
// has entered that.
float FindRate(const ElementRef& currency, DateType32 date) {
    if (!UsesCurrencies() || !currency.IsValid() || currency.GetRecNum() == HomeCurrencyId())
        return 1;
    // Holds the record number of the row with the rate, not the rate itself. A failed search is
    // logged and not passed on.
    int rate = 0;
    LoadLatestExchangeRateByCurrencyAndDate(rate, currency.GetRecNum(),
                                            LegalDate(date) ? date : GetSystemDate())
        .LogFailure();
    return GetRowValue<float>(ElementRef(EL_EXCHANGE_RATE_HISTORY, rate), "rate");
}

}  // namespace

void CCurrencyHelper::SetCurrency(const ElementRef& currency) {
    m_transaction.GetMaster().SetCurrency(currency);
    FollowDate();
}

void CCurrencyHelper::SetExchangeRate(float rate) {
    // With no rate kept, FollowDate finds the header's different and returns, so the rate set here
    // outlasts a later change of date.
    m_rateOfDate.reset();
    m_transaction.GetMaster().SetExchangeRate(rate);
    m_transaction.FollowExchangeRate();
}

// Replaces the rate only while the header still has the one filled in last: after 1.10 was filled
// in, a 1.25 put in the header stays. If the date brings the same rate, the prices aren't asked
// for again.
void CCurrencyHelper::FollowDate() {
    MasterType& header = m_transaction.GetMaster();
    // The header can be given one too.
    if (header.GetExchangeRate() != m_rateOfDate) return;
    const float rate = FindRate(header.GetCurrency(), header.GetDate());
    if (rate == m_rateOfDate) return;
    m_rateOfDate = rate;
    header.SetExchangeRate(rate);
    m_transaction.FollowExchangeRate();
}

CTransaction::CTransaction(TViewType type, TXNConfirm* confirm) : m_confirm(confirm) {
    m_master.SetViewType(type);
    // The first line belongs to the header. Take keeps it and drops those behind it.
    AddLine();
}

ResultCode CTransaction::Create(const TransTag& trans, TXNConfirm* confirm,
                                std::unique_ptr<CTransaction>& made) {
    const TViewType view = trans.GetViewType();
    made.reset(salesViews.Test(view) ? new CSalesTransaction(view, confirm)
                                     : new CTransaction(view, confirm));
    // Take calls virtual methods, so it runs on the finished object; from the constructor of
    // CTransaction it wouldn't reach those of a sale.
    made->Take(trans);
    return Result::ok;
}

void CTransaction::SetDate(DateType32 date) {
    m_master.SetDate(date);
    m_currency.FollowDate();
}

TransTag CTransaction::GetWhole() const {
    TransTag whole{m_master, {}, m_customFields};
    for (const auto& line : m_lines) whole.lines.push_back(*line);
    return whole;
}

Util::Status CTransaction::ReadMemorized(int recNum) {
    TransTag trans;
    const Util::Status status = trans.ReadMemorized(recNum, GetTxnType());
    if (status.Failed()) return status;
    trans.StartAnew();
    Take(std::move(trans));
    // Take has just dropped the kept rate, which would fix the template's. Keeping it here lets
    // the rate follow the date again.
    m_currency.m_rateOfDate = m_master.GetExchangeRate();
    return status;
}

void CTransaction::Take(TransTag trans) {
    trans.MakeNew();
    m_master = std::move(trans.master);
    m_currency.m_rateOfDate.reset();
    m_customFields = std::move(trans.customFields);
    m_lines.resize(1);
    for (TargType& line : trans.lines) {
        TargType& own = &line == &trans.GetFirstTarg() ? GetHeader() : AddLineFor(line);
        own = std::move(line);
    }
    // Comes last, because it compares and links what is in the header and the lines by now.
    KeepWhatWasTaken();
}

Util::Status CTransaction::Save() {
    // The date may have been set in the header.
    m_currency.FollowDate();
    TransTag whole = GetWhole();
    // From the check on, nobody else can take what is left in stock.
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = Check(whole);
    if (status.Succeeded()) status = CheckClosedBooks(whole.master);
    if (status.Failed()) return status;
    status = m_master.GetRecNum() != 0 ? Rewrite(whole)
             : m_master.GetMemorized() ? whole.Memorize()
                                       : whole.Record();
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Failed()) return status;
    // Until the commit the changes are only in the copy, so a failed save doesn't bring them in
    // here. Lines are matched by position, and assigning through TargType leaves the members of
    // derived lines alone.
    m_master = whole.master;
    for (std::size_t at = 0; at < m_lines.size(); ++at)
        static_cast<TargType&>(*m_lines[at]) = whole.lines[at];
    return status;
}
