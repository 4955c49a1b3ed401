#include "platform/entryline/transaction.h"

#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/transaction_checks.h"
#include "platform/hostframe/users.h"
#include "platform/toolbench/system_time.h"

namespace {

// Of a transaction that is in the file, inside the caller's database transaction.
Util::Status Rewrite(TransTag& whole) {
    whole.master.SetModUser(GetCurrentUserID());
    whole.master.SetModTime(GetOVSystemTime());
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

}  // namespace

CTransaction::CTransaction(TViewType type, TXNConfirm* confirm) : m_confirm(confirm) {
    m_master.SetViewType(type);
    AddLine();
}

ResultCode CTransaction::Create(const TransTag& trans, TXNConfirm* confirm,
                                std::unique_ptr<CTransaction>& made) {
    const TViewType view = trans.GetViewType();
    made.reset(salesViews.Test(view) ? new CSalesTransaction(view, confirm)
                                     : new CTransaction(view, confirm));
    made->Take(trans);
    return Result::ok;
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
    return status;
}

void CTransaction::Take(TransTag trans) {
    trans.MakeNew();
    m_master = std::move(trans.master);
    m_customFields = std::move(trans.customFields);
    m_lines.resize(1);
    for (TargType& line : trans.lines) {
        TargType& own = &line == &trans.GetFirstTarg() ? GetHeader() : AddLineFor(line);
        own = std::move(line);
    }
}

Util::Status CTransaction::Save() {
    TransTag whole = GetWhole();
    // From the check on, nobody else can take what is left in stock.
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = Check(whole);
    if (status.Failed()) return status;
    status = m_master.GetRecNum() != 0 ? Rewrite(whole)
             : m_master.GetMemorized() ? whole.Memorize()
                                       : whole.Record();
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Failed()) return status;
    m_master = whole.master;
    for (std::size_t at = 0; at < m_lines.size(); ++at)
        static_cast<TargType&>(*m_lines[at]) = whole.lines[at];
    return status;
}
